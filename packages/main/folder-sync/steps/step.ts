import { once } from 'node:events';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { LastingClient } from '../../connections/index.ts';
import { createAclReader, oncePerBucket } from '../../s3/access-rights/accessRights.ts';
import { isSuspended } from '../../s3/versioning.ts';
import { checkBucketHasWebsiteHosting } from '../../transfers/index.ts';
import type { LocalPathPresence } from '../scan/localPathPresence.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';

/** What all steps of a run share. */
export interface RunScope {
  services: FolderSyncServices;
  store: SyncStore;
  /** The profile as it was when the run began. */
  profile: FolderSyncProfile;
  deviceId: string;
  /** Who is signed in: nobody else's keys are used for the run. */
  owner: Owner;
  /** Waits for a lost network and for renewed keys. */
  client: LastingClient;
  /** What is asked of the bucket only once. */
  bucket: BucketQuestions;
  /** Keys of objects whose names are spelled in another Unicode form than those of their files. */
  oddKeys: Map<string, string>;
  /** Whether files are in the profile's folder at the moment. */
  folder: LocalPathPresence;
}

interface BucketQuestions {
  /** Reads the rights that others have to an object. */
  readAcl: ReturnType<typeof createAclReader>;
  /** Whether the bucket is a web site, whose new objects everybody may read. */
  hostsWebsite: typeof checkBucketHasWebsiteHosting;
  /** Whether the place of the last new file was free. That of the next one mostly is the same. */
  seemsFree: boolean;
  /** Whether the bucket has kept versions, but adds none at the moment. */
  isSuspended: typeof isSuspended;
}

/** The questions of one run. */
export function createBucketQuestions(): BucketQuestions {
  return {
    readAcl: createAclReader(),
    hostsWebsite: oncePerBucket(checkBucketHasWebsiteHosting),
    seemsFree: false,
    isSuspended: oncePerBucket(isSuspended),
  };
}

/** The file is not what the run has planned with any more. Nothing was written: the next run sends it as it is then. */
export class FileChangedError extends Error {
  override readonly name = 'FileChangedError';

  constructor(options?: ErrorOptions) {
    super('The file has changed meanwhile. The next sync sends it.', options);
  }
}

/** How one step is stopped and tells how far it is. */
export interface StepControl {
  /** Ends the step; its reason is a `MultipartStoppedError`, which says whether it is paused or cancelled. */
  signal: AbortSignal;
  /** So many bytes of the file have arrived, altogether. */
  onProgress(bytes: number): void;
}

/** Waits for requests that the run's client holds up, perhaps for hours, only until the step is stopped. */
export async function untilStopped<Result>(
  signal: AbortSignal,
  work: Result | Promise<Result>,
): Promise<Result> {
  signal.throwIfAborted();
  const stopped = once(signal, 'abort').then(() => Promise.reject(signal.reason));
  return await Promise.race([work, stopped]);
}

/** The file and its object are in step now. */
export interface Synced {
  kind: 'synced';
  /** Of the object. */
  eTag: string | undefined;
  /** False when the bucket already had the same bytes. */
  isWritten: boolean;
}

/** Somebody else has changed the object: the user decides. */
export interface InConflict {
  kind: 'conflict';
  conflict: SyncConflict;
}

/** The key of a path below the profile's folder. */
export function keyOf(
  { profile, oddKeys }: Pick<RunScope, 'profile'> & Partial<Pick<RunScope, 'oddKeys'>>,
  relPath: string,
): string {
  const odd = oddKeys?.get(relPath);
  if (odd !== undefined) return odd;
  return profile.s3Prefix ? `${profile.s3Prefix}/${relPath}` : relPath;
}
