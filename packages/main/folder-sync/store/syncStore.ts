import type { Conflicts } from './conflicts.ts';
import type { HashCaches } from './hashCaches.ts';
import type { PendingAborts } from './pendingAborts.ts';
import type { PendingUploads } from './pendingUploads.ts';
import type { RunHistory } from './runHistory.ts';
import type { SyncProfiles } from './syncProfiles.ts';

/** All that folder sync keeps on disk. */
export interface SyncStore {
  profiles: SyncProfiles;
  hashCaches: HashCaches;
  conflicts: Conflicts;
  history: RunHistory;
  pendingUploads: PendingUploads;
  pendingAborts: PendingAborts;
  /** Of the database, which a scan reads in its own thread. */
  readonly databasePath: string;
  /** Returns when everything is on the disk. The store opens again by itself. */
  close(): Promise<void>;
}

/** Opens it in the user-data folder. `onError` hears, for the user, what could not be written. */
export function openSyncStore(_options: {
  userDataFolder: string;
  onError(message: string): void;
}): SyncStore {
  throw new Error('To be built');
}
