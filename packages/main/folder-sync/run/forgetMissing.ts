import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { FolderSync } from '../folderSync.ts';
import { scanFolder } from '../scan/scanFolder.ts';
import { SyncedFolder } from '../scan/syncedFolder.ts';

/**
 * Forgets the files that were deleted before deletions were mirrored: their objects stay. Where a run comes first, or the folder
 * cannot be looked through now, the next run sees to it. Never fails.
 */
export async function forgetMissing(
  { store, engine }: Pick<FolderSync, 'store' | 'engine'>,
  { id }: Pick<FolderSyncProfile, 'id'>,
): Promise<void> {
  const look = async (signal: AbortSignal) => {
    const profile = store.profiles.getProfile(id);
    if (!profile?.mirrorsFromNextLook) return;
    await SyncedFolder.find(profile.localPath, store.hashCaches.countHashEntries(id) > 0);
    const { missing } = await scanFolder(profile, { store, signal });
    store.hashCaches.applyHashCacheChanges(
      id,
      [],
      missing.map(({ relPath }) => relPath),
    );
    engine.updateProfile(id, { mirrorsFromNextLook: false });
  };
  await engine.claimSoon(id, 'recovery', look).catch((error) => {
    console.warn('[folderSync] What was deleted before is found out by the next run:', messageOf(error));
  });
}
