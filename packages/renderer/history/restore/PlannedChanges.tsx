/*
 * Lists the changes that a plan carries by name in one table, and hands the table the plan's full
 * totals so that it can tell how many are not listed.
 */
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Badge } from '../../ui/index.ts';
import { KeyTable } from './KeyTable.tsx';

/** The first changes of a plan, deletions before all else, and how many more there are. */
export function PlannedChanges({ plan }: { plan: RestorePlan }) {
  const { toRestore, toDelete, restoreCount, deleteCount } = plan;
  // The count comes from the totals, not from the length of the lists, which may hold fewer keys.
  // With 1,900 to restore, 300 to delete and 3 rows, the rest is 2,197. Deletions have no size to
  // show, so they get the text for an undefined one.
  return (
    <KeyTable
      label="Planned changes"
      heading="Size"
      textLook="w-28 text-right tabular-nums"
      rows={[
        ...toDelete.map((key) => ({
          key,
          action: <Badge variant="destructive">Delete</Badge>,
          text: formatObjectSize(undefined),
        })),
        ...toRestore.map(({ key, size }) => ({
          key,
          action: <Badge variant="success">Restore</Badge>,
          text: formatObjectSize(size),
        })),
      ]}
      count={restoreCount + deleteCount}
      describeRest={(rest) =>
        `${pluralizeCount(rest, 'more change')} not shown (full plan will still execute)`
      }
    />
  );
}
