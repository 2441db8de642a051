/*
 * Draws the rows of an index search as a table that scrolls on its own under a fixed header. It
 * keeps no state and sorts nothing: rows appear in the order they come in, and a click on a key
 * hands the whole row back to the caller.
 */
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import {
  Badge,
  KeyName,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';

interface Props {
  rows: readonly InventoryObjectRow[];
  /**
   * Whether old versions were asked for. Without it, the badge for them is left out whatever
   * isLatest says.
   */
  showsHistory: boolean;
  onChoose: (row: InventoryObjectRow) => void;
}

/** What a search has found. Each key leads to its place in the bucket. */
export function FoundRows({ rows, showsHistory, onChoose }: Props) {
  // The same key can occur once per version, so the React key joins it with versionId. The delete
  // marker is a number and is compared with 1, because React would print a bare 0 into the cell. A
  // dash stands for an unknown size, while a size of 0 is formatted like any other.
  return (
    <div className="min-h-0 flex-1 overflow-y-auto rounded-lg border border-line [--spacing-row:var(--spacing-row-dense)]">
      <Table className="table-fixed [&_th]:sticky [&_th]:top-0 [&_th]:z-10 [&_th]:bg-floating">
        <TableHeader>
          <TableRow>
            <TableHead>Key</TableHead>
            <TableHead className="w-24 text-right">Size</TableHead>
            <TableHead className="w-48">Last modified</TableHead>
            <TableHead className="w-40">Storage class</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {rows.map((row) => (
            <TableRow key={`${row.key} ${row.versionId}`}>
              <TableCell>
                <div className="flex items-center gap-2">
                  <button
                    type="button"
                    title="Show in its folder"
                    className="flex min-w-0 rounded-sm text-left hover:underline"
                    onClick={() => onChoose(row)}
                  >
                    <KeyName name={row.key} />
                  </button>
                  {showsHistory && !row.isLatest && <Badge variant="outline">Old version</Badge>}
                  {row.isDeleteMarker === 1 && <Badge variant="warning">Deleted</Badge>}
                </div>
              </TableCell>
              <TableCell className="whitespace-nowrap text-right tabular-nums">
                {row.size === undefined ? '—' : formatObjectSize(row.size)}
              </TableCell>
              <TableCell className="whitespace-nowrap">
                {row.lastModified === undefined ? '—' : formatDateTime(row.lastModified)}
              </TableCell>
              <TableCell className="whitespace-nowrap">{row.storageClass ?? '—'}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </div>
  );
}
