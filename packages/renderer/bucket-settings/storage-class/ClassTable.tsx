/*
 * Turns a finished storage analysis into a table with one row per storage class and a closing row
 * of totals. The totals come from the analysis itself and are not summed up from the rows. Where
 * the analysis was truncated, the last row is called "Scanned total", as the figures then cover
 * only what was scanned.
 */
import type { StorageAnalysis } from '@corvane/bridge/cost/bucketMetrics.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { DataTable, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/index.ts';
import { storageClassLabel } from '../storageClassLabel.ts';

/** What a bucket holds in each storage class, and which part of it that is. */
export function ClassTable({ found, bucketName }: { found: StorageAnalysis; bucketName: string }) {
  const { totalObjects, totalSize, truncated } = found;
  // Without any bytes this gives a dash, since 0 / 0 would show as "NaN%". Each share is rounded
  // by itself: three classes of 100 bytes out of 300 read 33.3% each, which adds up to 99.9%,
  // while the total row says 100%.
  const shareOf = (bytes: number) => (totalSize > 0 ? `${((100 * bytes) / totalSize).toFixed(1)}%` : '—');
  // `toSorted` gives a new array, so the analysis that was passed in keeps its order. It sorts by
  // the class identifier, not by the label shown.
  const classes = found.storageClasses.toSorted((one, other) =>
    one.storageClass.localeCompare(other.storageClass),
  );
  return (
    <DataTable density="dense" className="[&_table]:min-w-0 [&_td]:text-right [&_td]:tabular-nums">
      <caption className="sr-only">
        Object count and bytes by storage class for {visibleName(bucketName)}
      </caption>
      <TableHeader>
        <TableRow>
          <TableHead>Storage class</TableHead>
          <TableHead className="text-right">Objects</TableHead>
          <TableHead className="text-right">Bytes</TableHead>
          <TableHead className="text-right">% of bytes</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {classes.map(({ storageClass, objectCount, totalSize: bytes }) => (
          <TableRow key={storageClass}>
            <TableHead scope="row" className="text-ink">
              {storageClassLabel(storageClass)}
            </TableHead>
            <TableCell>{formatCount(objectCount)}</TableCell>
            <TableCell>{formatCount(bytes)}</TableCell>
            <TableCell>{shareOf(bytes)}</TableCell>
          </TableRow>
        ))}
        <TableRow className="font-medium">
          <TableHead scope="row" className="border-b-0 text-ink">
            {truncated ? 'Scanned total' : 'Total'}
          </TableHead>
          <TableCell>{formatCount(totalObjects)}</TableCell>
          <TableCell>{formatCount(totalSize)}</TableCell>
          <TableCell>{totalSize > 0 ? '100%' : '—'}</TableCell>
        </TableRow>
      </TableBody>
    </DataTable>
  );
}
