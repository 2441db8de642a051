import type { SyncHealth } from '@corvane/bridge/folder-sync/runs.ts';
import type { FolderSync } from '../folderSync.ts';
import type { AccountProfiles } from './accountProfiles.ts';

/** In milliseconds: keys that end sooner count as expired. */
const leastTime = 60_000;

/** How folder sync stands for who is signed in. */
export function getSyncHealth({ services, store, engine }: FolderSync, account: AccountProfiles): SyncHealth {
  const expiresAt = services.clients.getCredentialsExpiresAt();
  return {
    conflictCount: account.list().reduce((sum, { id }) => sum + store.conflicts.countConflicts(id).total, 0),
    pendingConfirmationCount: account.select(engine.getPendingConfirmations()).length,
    pendingAbortCount: store.pendingAborts.listAllPendingAborts().length,
    staleCredentials: services.identity.currentOwner()
      ? expiresAt > 0 && expiresAt - Date.now() <= leastTime
      : null,
  };
}
