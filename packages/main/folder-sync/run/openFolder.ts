import { hostname } from 'node:os';
import { isDeepStrictEqual } from 'node:util';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { lastingClient } from '../../connections/index.ts';
import { SyncedFolder } from '../scan/syncedFolder.ts';
import { findFolderMark } from '../scan/syncRoot.ts';
import type { FolderSyncServices } from '../services.ts';
import { removeReceivedParts } from '../steps/receivedParts.ts';
import type { RunScope } from '../steps/step.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { confirmFolder } from './folderMark.ts';
import { forgetOutdated, isOtherFolder } from './forgetOutdated.ts';
import { createRunScope } from './runScope.ts';

interface Parts {
  services: FolderSyncServices;
  store: SyncStore;
  updateProfile(id: string, changes: Partial<FolderSyncProfile>): unknown;
}

/** Gets ready to work on a profile's folder. Fails with the reason when it is not the one that was synced. */
export async function openFolder(
  { services, store, updateProfile }: Parts,
  profile: FolderSyncProfile,
  waiting: Parameters<typeof lastingClient>[1],
  /** Whether to make sure that the bucket still has anything. */
  { looksAtBucket = false } = {},
): Promise<{ scope: RunScope; root: SyncedFolder }> {
  const { id, localPath, machineId: former } = profile;
  const scope = await createRunScope(services, store, profile, waiting);
  const isOther = await isOtherFolder(profile, store);
  // The program's data may have been copied here from another computer: what is missing here was not deleted then.
  if (former && former !== scope.deviceId && scope.deviceId !== 'unknown') {
    store.hashCaches.clearHashCache(id);
    updateProfile(id, { machineId: scope.deviceId, machineName: hostname(), platform: process.platform });
  }
  const root = await SyncedFolder.find(localPath, store.hashCaches.countHashEntries(id) > 0);
  await removeReceivedParts(store, id);
  await forgetOutdated(scope, { signal: waiting.signal, isOther, looksAtBucket });
  return { scope, root };
}

/** Notes what tells the folder from another one, once it is in step. */
export async function markFolder(
  { store, updateProfile }: Pick<Parts, 'store' | 'updateProfile'>,
  profile: FolderSyncProfile,
): Promise<void> {
  const { id, localPath, folderMark: former } = profile;
  await confirmFolder(store, profile);
  const folderMark = await findFolderMark(localPath);
  if (folderMark && !isDeepStrictEqual(folderMark, former)) updateProfile(id, { folderMark });
}
