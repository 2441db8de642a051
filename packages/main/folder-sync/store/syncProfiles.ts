import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { readNewest, replaceWithBackupNow } from '../../disk/generations.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { readProfiles } from './readProfiles.ts';

const statusFields = ['lastSyncAt', 'lastSyncStatus', 'lastSyncError'] as const;

/** The profiles of every account, in the order in which they were first stored. Reads and changes are immediate. */
export class SyncProfiles {
  readonly #path: string;
  readonly #onError: (message: string) => void;
  readonly #onStatusChange: (profile: FolderSyncProfile) => void;
  #profiles: Map<string, FolderSyncProfile> | undefined;
  #isWritten = true;

  /**
   * `onError` hears once, for the user, that nothing can be written. It is kept, and written with the next change.
   * `onStatusChange` hears how a profile's last run stands, whenever that changes.
   */
  constructor(
    path: string,
    onError: (message: string) => void,
    onStatusChange: (profile: FolderSyncProfile) => void = () => {},
  ) {
    this.#path = path;
    this.#onError = onError;
    this.#onStatusChange = onStatusChange;
  }

  getProfiles(): readonly FolderSyncProfile[] {
    return [...this.#all.values()];
  }

  getProfile(id: string): FolderSyncProfile | undefined {
    return this.#all.get(id);
  }

  saveProfile(profile: FolderSyncProfile): void {
    this.#all.set(profile.id, profile);
    this.#write();
  }

  /** Answers the changed profile; nothing when there is none. `id` and `createdAt` stay. */
  updateProfile(id: string, changes: Partial<FolderSyncProfile>): FolderSyncProfile | undefined {
    const profile = this.#all.get(id);
    if (!profile) return undefined;
    const changed = { ...profile, ...changes, id, createdAt: profile.createdAt };
    this.saveProfile(changed);
    if (statusFields.some((field) => changed[field] !== profile[field])) this.#onStatusChange(changed);
    return changed;
  }

  deleteProfile(id: string): void {
    if (this.#all.delete(id)) this.#write();
  }

  /** Tries once more to write what could not be written. */
  flush(): void {
    if (!this.#isWritten) this.#write();
  }

  get #all(): Map<string, FolderSyncProfile> {
    this.#profiles ??= new Map(
      readNewest(this.#path, readProfiles, 'folderSync')?.map((profile) => [profile.id, profile]),
    );
    return this.#profiles;
  }

  #write(): void {
    try {
      replaceWithBackupNow(this.#path, JSON.stringify(Object.fromEntries(this.#all), null, 2));
      this.#isWritten = true;
    } catch (error) {
      console.error(`[folderSync] ${this.#path} could not be written:`, error);
      if (this.#isWritten) this.#onError(`Failed to save sync profiles: ${messageOf(error)}`);
      this.#isWritten = false;
    }
  }
}
