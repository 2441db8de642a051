import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';

/** Uploads in parts that no run has ended: goes on with them, or has the server throw their parts away. */
export class InterruptedUploads {
  constructor(_services: FolderSyncServices, _store: SyncStore) {}

  /** Goes on with what a profile's runs have left and the file still is; the rest is thrown away. */
  recover(_profile: FolderSyncProfile, _signal: AbortSignal): Promise<void> {
    throw new Error('To be built');
  }

  /** Throws away what a profile has left that is about to be deleted, or was. What cannot be reached is tried again later. */
  abandon(_profileId: string): Promise<void> {
    throw new Error('To be built');
  }

  /** Tries again what could not be thrown away and is due. */
  drainPendingAborts(): Promise<void> {
    throw new Error('To be built');
  }
}
