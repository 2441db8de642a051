import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';

export type WatchedProfile = Pick<FolderSyncProfile, 'id' | 'localPath' | 'excludePatterns'>;

/** What the thread that watches folders is told. */
export type ToWatchThread =
  | { type: 'watch'; profile: WatchedProfile }
  /** Watch the folder as if for the first time: what was lost without a word is found again. */
  | { type: 'renew'; profileId: string }
  | { type: 'unwatch'; profileId: string };

export type FromWatchThread =
  /** Whether there are changes that are not quiet yet. */
  | { type: 'changing'; profileId: string; isChanging: boolean }
  | { type: 'changed'; profileId: string }
  /** The folder is not watched any more. */
  | { type: 'failed'; profileId: string; message: string; code: string | undefined };
