import type { CodedFailure, Failure } from '../failure.ts';
import type { ServerProtocol } from './servers.ts';
import type { MountMethod } from './setup.ts';

/** What is kept of a drive's files on this computer: nothing, what is written, or also what is read. */
export type CacheMode = 'off' | 'writes' | 'full';

export interface CacheOptions {
  cacheMode: CacheMode;
  /** Keeps the cache after the drive has ended. */
  persistCache: boolean;
  cacheMaxSizeMiB: number;
  cacheMaxAgeHours: number;
}

/** The passwords of a drive whose files are encrypted on this computer. None without the first. */
export interface CryptPasswords {
  cryptPassword?: string | undefined;
  cryptSaltPassword?: string | undefined;
}

export interface StartDriveRequest extends Partial<CacheOptions>, CryptPasswords {
  bucket: string;
  /** As the bucket lists it. Empty for the whole bucket. */
  prefix: string;
  /** An empty folder of this computer. */
  mountPath: string;
  /** Unless this is false, nothing can be changed through the drive. */
  readOnly?: boolean;
  confirm: boolean;
}

export interface StartedDrive {
  /** Missing for a bucket. */
  protocol?: ServerProtocol | undefined;
  /** For a server, what the user calls it. */
  bucket: string;
  prefix: string;
  region: string;
  mountPath: string;
  readOnly: boolean;
  /** ISO text in UTC. */
  startedAt: string;
  method: MountMethod;
}

export interface MountedDrive extends StartedDrive, CacheOptions {
  state: 'starting' | 'mounted' | 'stopping';
  /** What rclone has said last. */
  logs: string[];
  cacheId?: string | undefined;
  /** Files that are still written, or on their way to S3. */
  pendingUploads: number;
  /** Files that rclone tries again after an error. */
  uploadErrors: number;
  /** Why the drive gets no keys, for the user. */
  credentialError: string | null;
  /** Whether `virtualDriveRefresh` can do its work yet. */
  canRefresh: boolean;
}

export interface StopDriveRequest {
  /** All drives unless given. */
  mountPath?: string;
  /** Ends it with files that have not arrived, which stay on this computer. */
  force?: boolean;
  /** How long to wait for these, in milliseconds. */
  waitForUploadsMs?: number;
  confirm: boolean;
}

/** `UPLOADS_PENDING`: it was not stopped, as files are still on their way. */
export type StopDriveReply =
  { success: true; pendingUploads: number } | (CodedFailure & { pendingUploads?: number });

/** A file that was saved to a drive and is not on S3. */
export interface UnsentFile {
  path: string;
  /** Why it cannot be sent as it is, if so. */
  problem?: string | undefined;
}

/** What is kept on this computer of a drive that is or was there. */
export interface DriveCache extends Omit<CacheOptions, 'persistCache'> {
  cacheId: string;
  bucket: string;
  prefix: string;
  mountPath: string;
  updatedAt: string;
  encrypted: boolean;
  /** Who has mounted the drive. */
  identityLabel: string | null;
  fromEarlierVersion: boolean;
  sizeBytes: number;
  /** A mounted drive uses it. */
  active: boolean;
  pendingUploads: number;
  /** The first of those. */
  unsent: UnsentFile[];
}

export interface UploadUnsentRequest extends CryptPasswords {
  cacheId: string;
  /** Sends files that somebody else has saved. */
  useCurrentSignIn?: boolean;
  confirm: boolean;
}

/** `OTHER_SIGN_IN`: somebody else has saved the files. */
export type UploadUnsentReply =
  | {
      success: boolean;
      uploaded: number;
      failed: { path: string; error: string }[];
      /** Files that went up beside a newer object, under these keys. */
      besides: string[];
      remaining: number;
      error?: string;
    }
  | (CodedFailure & { uploaded?: undefined });

export interface ClearCacheRequest {
  cacheId: string;
  /** Deletes it with files that are nowhere else. */
  discardPendingUploads?: boolean;
  confirm: boolean;
}

/** `UPLOADS_PENDING`: it holds files that are nowhere else. */
export type ClearCacheReply = { success: true } | (CodedFailure & { pendingUploads?: number });

export type ChooseMountReply =
  { success: true; canceled: true } | { success: true; canceled?: false; path: string } | Failure;

/** A folder that is kept on this computer whole, to be read without a network. */
export interface OfflinePin {
  pinId: string;
  bucket: string;
  prefix: string;
  region: string;
  localPath: string;
  encrypted: boolean;
  status: 'syncing' | 'ready' | 'error' | 'interrupted';
  createdAt: string;
  updatedAt: string;
  sizeBytes?: number | undefined;
  nativeStatus?: 'explorer-pinned' | 'finder-tag' | 'filesystem-metadata' | 'unavailable' | undefined;
  error?: string | undefined;
}

export interface PinRequest extends CryptPasswords {
  bucket: string;
  prefix: string;
  confirm: boolean;
}

export interface UnpinRequest {
  pinId: string;
  /** The same id again. */
  confirmation: string;
  /** Deletes it with files that were edited in it. */
  discardEdited?: boolean;
}

/** How this system shows that a folder is there without a network. */
export interface NativeStatus {
  supported: boolean;
  kind: 'explorer-pinned' | 'finder-tag' | 'filesystem-metadata';
  label: string;
}

export interface DriveEvent {
  type: 'recovered-after-restart' | 'stopped-unexpectedly' | 'uploads-finished';
  bucket: string;
  prefix: string;
  mountPath?: string | undefined;
  pendingUploads: number;
  /** For the user. */
  message: string;
  at: string;
}

/** The drives as they stand. */
export interface DriveStatus {
  success: true;
  mounted: boolean;
  mounts: MountedDrive[];
  /** What is kept on this computer; left out when that was asked for, as its sizes take a while. */
  caches?: DriveCache[];
  pins: OfflinePin[];
  /** The ids of those that are being copied. */
  pinJobs: string[];
  nativeStatus: NativeStatus;
  /** What became of drives lately, the newest first. */
  events: DriveEvent[];
}
