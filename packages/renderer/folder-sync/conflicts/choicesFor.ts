import type { ConflictChoice, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { goneFrom } from './conflictSides.ts';

interface Decision {
  choice: ConflictChoice;
  label: string;
  /** The label with the file's name, for those who hear only the button. */
  name: string;
}

/** What can be done about a conflict. Where a file is gone from one side, keeping that side deletes it, and says so. */
export function choicesFor(conflict: SyncConflict): Decision[] {
  const path = visibleName(conflict.relPath);
  const remote: Decision = { choice: 'remote', label: 'Keep S3', name: `Keep S3 version for ${path}` };
  const local: Decision = { choice: 'local', label: 'Keep local', name: `Keep local for ${path}` };
  switch (goneFrom(conflict)) {
    case 'remote':
      return [{ choice: 'remote', label: 'Delete local copy', name: `Delete local copy of ${path}` }, local];
    case 'local':
      return [remote, { choice: 'local', label: 'Delete from S3', name: `Delete from S3: ${path}` }];
    default:
      return [remote, local, { choice: 'both', label: 'Keep both', name: `Keep both versions for ${path}` }];
  }
}
