/*
 * Renders one small table, two skeleton bars and two page states, one below the other in a single
 * `Section`. The names, sizes and states are written into the markup, so nothing is fetched and no
 * props are needed. The table is given no `state`, and therefore shows its rows.
 */
import { DataTable } from '../DataTable.tsx';
import { PageState } from '../PageState.tsx';
import { Skeleton } from '../Skeleton.tsx';
import { StatusBadge } from '../StatusBadge.tsx';
import { TableBody, TableCell, TableHead, TableHeader, TableRow } from '../Table.tsx';
import { Section } from './Section.tsx';

/** A table, and what stands in for one. */
export function Data() {
  // No selection logic runs here: the first row carries `data-state` by hand, so that it can be
  // compared with the plain one below. The size column is aligned to the right in its head and in
  // both cells, which have to be changed together.
  return (
    <Section title="Data and loading states">
      <div className="flex flex-col gap-5">
        <DataTable density="dense" stickyHeader>
          <TableHeader>
            <TableRow>
              <TableHead>Name</TableHead>
              <TableHead>Status</TableHead>
              <TableHead className="text-right">Size</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            <TableRow data-state="selected">
              <TableCell>reports/2026.csv</TableCell>
              <TableCell>
                <StatusBadge variant="success">Ready</StatusBadge>
              </TableCell>
              <TableCell className="text-right tabular-nums">48.2 MB</TableCell>
            </TableRow>
            <TableRow>
              <TableCell>archive/logs.gz</TableCell>
              <TableCell>
                <StatusBadge variant="warning">Restoring</StatusBadge>
              </TableCell>
              <TableCell className="text-right tabular-nums">1.8 GB</TableCell>
            </TableRow>
          </TableBody>
        </DataTable>
        <div className="flex flex-col gap-2">
          <Skeleton className="w-1/2" />
          <Skeleton className="w-1/3" />
        </div>
        <div className="grid grid-cols-2 gap-3">
          <PageState
            variant="filtered-empty"
            title="No matching objects"
            className="rounded-lg border border-line"
          />
          <PageState variant="permission" title="Access required" className="rounded-lg border border-line" />
        </div>
      </div>
    </Section>
  );
}
