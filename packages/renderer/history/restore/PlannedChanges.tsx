import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { KeyName } from '../../bucket-settings/index.ts';
import { pluralizeCount } from '../../formatNumbers.ts';
import { formatObjectSize } from '../../formatObjectSize.ts';
import { Badge, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '../../ui/index.ts';

/** The first changes of a plan, and how many more there are. */
export function PlannedChanges({ plan }: { plan: RestorePlan }) {
  const { toRestore, toDelete, restoreCount, deleteCount } = plan;
  const others = restoreCount + deleteCount - toRestore.length - toDelete.length;
  return (
    <Table aria-label="Planned changes" className="table-fixed [--spacing-row:var(--spacing-row-dense)]">
      {/* The dialog scrolls, and has this much room above its content. */}
      <TableHeader className="sticky -top-5 z-10 bg-floating">
        <TableRow>
          <TableHead className="w-24">Action</TableHead>
          <TableHead>Key</TableHead>
          <TableHead className="w-28 text-right">Size</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {toRestore.map(({ key, size }) => (
          <ChangeRow key={key} name={key} size={size} badge={<Badge variant="success">Restore</Badge>} />
        ))}
        {toDelete.map((key) => (
          <ChangeRow key={key} name={key} badge={<Badge variant="destructive">Delete</Badge>} />
        ))}
        {others > 0 && (
          <TableRow>
            <TableCell colSpan={3} className="text-center text-muted">
              + {pluralizeCount(others, 'more change')} not shown (full plan will still execute)
            </TableCell>
          </TableRow>
        )}
      </TableBody>
    </Table>
  );
}

function ChangeRow({
  badge,
  name,
  size,
}: {
  badge: React.ReactNode;
  name: string;
  size?: number | undefined;
}) {
  return (
    <TableRow>
      <TableCell>{badge}</TableCell>
      <TableCell title={visibleName(name)}>
        <div className="flex">
          <KeyName name={name} />
        </div>
      </TableCell>
      <TableCell className="text-right text-muted tabular-nums">{formatObjectSize(size)}</TableCell>
    </TableRow>
  );
}
