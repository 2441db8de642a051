import { describeWaitingSyncs } from '@corvane/bridge/folder-sync/waitingSyncs.ts';
import { ownProfiles } from './ownProfiles.ts';
import type { FolderSyncEngine } from './run/folderSyncEngine.ts';
import type { FolderSyncServices } from './services.ts';
import type { SyncStore } from './store/syncStore.ts';

interface WaitingParts {
  services: FolderSyncServices;
  store: SyncStore;
  engine: FolderSyncEngine;
}

/** Tells what of the signed-in account's profiles waits for the user, also while there is no window. */
export function tellWaitingSyncs({ services, store, engine }: WaitingParts): void {
  if (!services.status) return;
  try {
    const profiles = ownProfiles(services, store);
    const waiting = describeWaitingSyncs({
      ...engine.getSyncState(),
      profiles,
      conflictCounts: profiles.map(({ id }) => store.conflicts.countConflicts(id)),
      plans: engine.getPendingConfirmations(),
    });
    services.status.showWaiting(waiting);
  } catch (error) {
    // Nothing else is to fail with it.
    console.error('[folderSync] What waits for the user could not be found out:', error);
  }
}
