import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { Database } from '../../sqlite/database.ts';
import { AnnouncedUploads } from './announcedUploads.ts';
import { Conflicts } from './conflicts.ts';
import { importEarlierCaches } from './earlierCaches.ts';
import { FolderMarks } from './folderMarks.ts';
import { HashCaches } from './hashCaches.ts';
import { PendingAborts } from './pendingAborts.ts';
import { PendingUploads } from './pendingUploads.ts';
import { ReceivingFolders } from './receivingFolders.ts';
import { RunHistory } from './runHistory.ts';
import { SyncProfiles } from './syncProfiles.ts';
import { makeTables } from './tables.ts';

/** All that folder sync keeps on disk. */
export interface SyncStore {
  profiles: SyncProfiles;
  hashCaches: HashCaches;
  announcedUploads: AnnouncedUploads;
  folderMarks: FolderMarks;
  conflicts: Conflicts;
  history: RunHistory;
  pendingUploads: PendingUploads;
  pendingAborts: PendingAborts;
  receivingFolders: ReceivingFolders;
  /** Of the database, which a scan reads in its own thread with `readHashCache`. */
  readonly databasePath: string;
  /**
   * Whether a failure, also of another thread, came of a damaged database. A new one is begun then, and the same can be tried
   * again.
   */
  replaceIfDamaged(error: unknown): boolean;
  /** Returns when everything is on the disk. The store opens again by itself. */
  close(): void;
}

/**
 * Opens it in the user-data folder. `onError` hears, for the user, what could not be written; `onStatusChange` how a profile's
 * last run stands.
 */
export function openSyncStore({
  userDataFolder,
  onError,
  onStatusChange,
}: {
  userDataFolder: string;
  onError(message: string): void;
  onStatusChange?: (profile: FolderSyncProfile) => void;
}): SyncStore {
  const path = join(userDataFolder, 'folder_sync_profiles.json');
  const profiles = new SyncProfiles(path, onError, onStatusChange);
  // Where nothing is known, nothing counts as synced, and what differs from the bucket is a conflict.
  const database: Database = new Database({
    path: join(userDataFolder, 'folder_sync.db'),
    makeTables,
    onOpen: () =>
      importEarlierCaches(
        database,
        userDataFolder,
        profiles.getProfiles().map(({ id }) => id),
      ),
  });
  return {
    profiles,
    hashCaches: new HashCaches(database, userDataFolder),
    announcedUploads: new AnnouncedUploads(database),
    folderMarks: new FolderMarks(database),
    conflicts: new Conflicts(database),
    history: new RunHistory(database),
    pendingUploads: new PendingUploads(join(userDataFolder, 'folder_sync_pending_uploads.json')),
    pendingAborts: new PendingAborts(database),
    receivingFolders: new ReceivingFolders(database),
    get databasePath() {
      return database.path;
    },
    replaceIfDamaged: (error) => database.replaceIfDamaged(error),
    close() {
      profiles.flush();
      database.close();
    },
  };
}
