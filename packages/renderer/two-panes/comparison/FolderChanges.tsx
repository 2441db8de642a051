/*
 * Lists the files that differ between a folder and a bucket, with the action of the update plan
 * and of the mirror plan side by side. Actions are looked up by relative path, which ties the rows
 * to both plans.
 */
import type {
  FolderComparison,
  SyncAction,
  SyncMode,
  SyncPlan,
  SyncRow,
} from '@corvane/bridge/two-panes/localSync.ts';
import { memo } from 'react';
import { ChangeTable } from './ChangeTable.tsx';

/** What differs, and what each plan would do about it; what would be deleted comes first. */
export const FolderChanges = memo(({ found }: { found: FolderComparison }) => {
  const differing = found.rows.filter(({ status }) => status !== 'match');
  if (differing.length === 0) return <p>Every compared file matches.</p>;
  const actions = { update: actionsByPath(found.update), mirror: actionsByPath(found.mirror) };
  // Judged by the mirror plan alone, so such a file stands first even where the update would keep
  // it.
  const isDeletion = ({ relativePath }: SyncRow) => actions.mirror.get(relativePath)?.type === 'delete';
  const actionOf = (mode: SyncMode) => (row: SyncRow) => (
    <ActionText action={actions[mode].get(row.relativePath)} isTaken={row.target !== undefined} />
  );
  return (
    <ChangeTable
      rows={[...differing.filter(isDeletion), ...differing.filter((row) => !isDeletion(row))]}
      nameOf={({ relativePath }) => relativePath}
      columns={[
        ['Update', actionOf('update')],
        ['Mirror', actionOf('mirror')],
      ]}
    />
  );
});

function actionsByPath({ actions }: SyncPlan): Map<string, SyncAction> {
  // If a path came up twice, the later action would win.
  return new Map(actions.map((action) => [action.relativePath, action]));
}

const looks = {
  copy: ['copy', ''],
  overwrite: ['overwrite', 'text-warning'],
  skip: ['keep', 'text-muted'],
  delete: ['delete', 'font-medium text-danger'],
} as const;

function ActionText({ action, isTaken }: { action: SyncAction | undefined; isTaken: boolean }) {
  // A path that a plan does not mention gets an empty cell.
  if (!action) return null;
  const { type, reason } = action;
  // A plan knows only "copy"; with something already at the target it reads as "overwrite".
  const [text, look] = looks[type === 'copy' && isTaken ? 'overwrite' : type];
  return (
    <span title={reason} className={look}>
      {text}
    </span>
  );
}
