import type { ConflictChoice, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { askToConfirm } from '../../ui/index.ts';
import { goneFrom } from './conflictSides.ts';

const deletions = {
  remote: {
    title: 'Delete from the folder?',
    message: 'S3 does not have it any more. This deletes what may be the last copy of:',
  },
  local: {
    title: 'Delete from S3?',
    message: 'The folder does not have it any more. This deletes what may be the last copy of:',
  },
};

/** To keep the side on which a file is gone deletes it from the other one. Answers whether that is wanted. */
export async function askBeforeDeleting(
  conflicts: readonly SyncConflict[],
  choice: ConflictChoice,
): Promise<boolean> {
  const lost = conflicts.filter((conflict) => goneFrom(conflict) === choice);
  if (choice === 'both' || lost.length === 0) return true;
  const details = lost.map(({ relPath }) => visibleName(relPath)).join('\n');
  return askToConfirm({ ...deletions[choice], details, confirmLabel: 'Delete' });
}
