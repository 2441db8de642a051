import { lstat } from 'node:fs/promises';
import { join } from 'node:path';
import type { ListObjectsV2CommandInput } from '@aws-sdk/client-s3';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { FolderListing } from '../../s3/listing/folderListing.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { seemsUnchanged } from '../scan/hashEntries.ts';
import { keyOf, type RunScope, untilStopped } from '../steps/step.ts';
import { FOLDER_MARKER_MD5 } from '../store/hashCacheEntry.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { isKnownFolder } from './folderMark.ts';

/** How many files are looked at. */
const sampleSize = 1000;

/**
 * Forgets what is known of a profile's files where it is of another folder, or of a bucket that was emptied since. A backup that
 * was restored counts as another folder: what it lacks was not deleted, and its files may be older than their objects.
 */
export async function forgetOutdated(
  scope: RunScope,
  { signal, isOther, looksAtBucket }: { signal: AbortSignal; isOther: boolean; looksAtBucket: boolean },
): Promise<void> {
  const { profile, store } = scope;
  const { hashCaches, folderMarks } = store;
  if (isOther) folderMarks.distrust(profile.id);
  if (hashCaches.countHashEntries(profile.id) === 0) return;
  if (isOther || (looksAtBucket && (await untilStopped(signal, isEmptied(scope)))))
    hashCaches.clearHashCache(profile.id);
}

/** Whether a folder was set back to an earlier state, or neither its marker nor any file is the one that was there. */
export async function isOtherFolder(
  profile: FolderSyncProfile,
  { hashCaches, folderMarks }: Pick<SyncStore, 'hashCaches' | 'folderMarks'>,
): Promise<boolean> {
  const { id, localPath } = profile;
  const isKnown = await isKnownFolder({ folderMarks }, profile);
  if (isKnown !== undefined) return !isKnown;
  for (const [relPath, cached] of hashCaches.getHashCache(id).entries().take(sampleSize)) {
    const file = await lstat(join(localPath, relPath)).catch(() => undefined);
    if (file && seemsUnchanged(file, cached)) return false;
  }
  return true;
}

/**
 * Whether the bucket has nothing more of what is known. Markers of folders do not count while any file is known: many tools leave
 * them when they delete files. Fails when there is no such bucket.
 */
async function isEmptied(scope: RunScope): Promise<boolean> {
  const { client, profile } = scope;
  const folder = keyOf(scope, '');
  const list = (page: Partial<ListObjectsV2CommandInput>) =>
    listPage(client, { Bucket: profile.bucketName, Prefix: folder, ...page });
  try {
    // Mostly a file comes first, or right behind the marker of the profile's own folder.
    const { Contents = [] } = await list({ MaxKeys: 2 });
    if (Contents.some(({ Key }) => !Key?.endsWith('/'))) return false;
    const listing = new FolderListing((ContinuationToken) => list({ ContinuationToken }));
    let hasMarkers = false;
    for await (const objects of listing) {
      if (objects.some(({ key }) => !key.endsWith('/'))) return false;
      hasMarkers ||= objects.some(({ key }) => key !== folder);
    }
    return !listing.isCutShort && (!hasMarkers || knowsFiles(scope));
  } catch (error) {
    if (hasCode(error, 'NoSuchBucket')) throw error;
    // Not everybody may look, and some servers list badly.
    return false;
  }
}

function knowsFiles({ store, profile }: RunScope): boolean {
  return store.hashCaches
    .getHashCache(profile.id)
    .values()
    .some(({ md5 }) => md5 !== FOLDER_MARKER_MD5);
}
