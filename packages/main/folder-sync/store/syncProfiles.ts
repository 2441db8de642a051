import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

/** The profiles of every account, in the order in which they were first stored. Reads and changes are immediate. */
export interface SyncProfiles {
  getProfiles(): readonly FolderSyncProfile[];
  getProfile(id: string): FolderSyncProfile | undefined;
  saveProfile(profile: FolderSyncProfile): void;
  /** Answers the changed profile; nothing when there is none. `id` and `createdAt` stay. */
  updateProfile(id: string, changes: Partial<FolderSyncProfile>): FolderSyncProfile | undefined;
  deleteProfile(id: string): void;
}
