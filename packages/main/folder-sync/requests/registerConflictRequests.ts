import { conflictRequests } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { RequestRegistry } from '@corvane/shell';
import { registerHandlers } from '../../bridge.ts';
import type { FolderSync } from '../folderSync.ts';
import { AccountProfiles } from './accountProfiles.ts';

const { folderSyncGetConflicts, folderSyncGetAllConflicts } = conflictRequests;

/** Answers what the window asks about files that changed on two sides. */
export function registerConflictRequests(requests: RequestRegistry, sync: FolderSync): void {
  const { conflicts } = sync.store;
  const account = new AccountProfiles(sync);

  registerHandlers(requests, { folderSyncGetConflicts, folderSyncGetAllConflicts })({
    folderSyncGetConflicts: ({ id }) =>
      account.answerFor(id, { conflicts: [] }, () => ({ conflicts: conflicts.listConflictsForProfile(id) })),

    folderSyncGetAllConflicts: () => ({ conflicts: account.select(conflicts.listAllConflicts()) }),
  });
}
