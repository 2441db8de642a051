/*
 * Puts together what the steps of one run work with: owner, client, device id, bucket questions
 * and a presence check for the local folder. A missing sign-in ends it with an error before a
 * client is made, whereas a missing machine id costs only a warning.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { lastingClient } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { LocalPathPresence } from '../scan/localPathPresence.ts';
import type { FolderSyncServices } from '../services.ts';
import { createBucketQuestions, type RunScope } from '../steps/step.ts';
import type { SyncStore } from '../store/syncStore.ts';

/** Gathers what a run's steps share, and holds on to who is signed in. */
export async function createRunScope(
  services: FolderSyncServices,
  store: SyncStore,
  profile: FolderSyncProfile,
  waiting: Parameters<typeof lastingClient>[1],
): Promise<RunScope> {
  const owner = services.identity.currentOwner();
  if (!owner) throw new Error('No credentials available');
  // Owner and client are taken before the first await, so no change of sign-in can fall between
  // the two.
  const client = lastingClient(services, waiting);
  const deviceId = await services.getMachineId().catch((error) => {
    console.warn('[folderSyncEngine] Could not resolve machine ID:', messageOf(error));
    // Machines whose lookup fails all share this id.
    return 'unknown';
  });
  return {
    services,
    store,
    profile,
    deviceId,
    owner,
    client,
    bucket: createBucketQuestions(),
    oddKeys: store.hashCaches.getOddKeys(profile.id),
    folder: new LocalPathPresence(profile.localPath, () => store.hashCaches.getDrives(profile.id)),
  };
}
