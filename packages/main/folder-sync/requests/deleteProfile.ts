import type { FolderSync } from '../folderSync.ts';

/** Ends all that a profile does, and forgets it. Its files stay, here and in the bucket. */
export async function deleteProfile(sync: FolderSync, id: string): Promise<void> {
  const { store, events, automatic, interruptedUploads, registry } = sync;
  await automatic.disarm(id, 'cancel');
  await interruptedUploads.abandon(id);
  forgetFiles(sync, id);
  store.folderMarks.forget(id);
  store.history.clearSyncHistoryForProfile(id);
  store.profiles.deleteProfile(id);
  events.profilesChanged();
  void registry.deleteRemoteProfile(id);
}

/** Forgets what is known of a profile's files, and what awaits the user because of them. */
export function forgetFiles({ store, engine, events }: FolderSync, id: string): void {
  store.hashCaches.clearHashCache(id);
  store.conflicts.clearConflictsForProfile(id);
  engine.forget(id);
  events.push('onFolderSyncPendingConfirmation', { profileId: id, cleared: true });
}
