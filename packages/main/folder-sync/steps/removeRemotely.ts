import { removeLookedAt } from '../../s3/copying/removeSource.ts';
import { findObject } from '../../s3/findObject.ts';
import { hasOwnVersion, keepNullVersion } from '../../s3/versioning.ts';
import type { MissingPath } from '../scan/scanFolder.ts';
import { FOLDER_MARKER_MD5 } from '../store/hashCacheEntry.ts';
import { isFolderMarker } from './folderMarkers.ts';
import { inConflict } from './inConflict.ts';
import { isStillSynced } from './objectIdentity.ts';
import { isOwnWrite } from './ownWrite.ts';
import { type InConflict, keyOf, type RunScope, type StepControl } from './step.ts';

/**
 * `removed`: the object is gone. `kept`: the file is back in the folder, so nothing was deleted. `forgotten`: an empty folder
 * has files by now, or its marker is somebody else's; it stays, but is not tracked any more.
 */
export type Removal = { kind: 'removed' | 'kept' | 'forgotten' } | InConflict;

/** Deletes the object of a file that was deleted here, once more sure that it is, and unless somebody else has changed it. */
export async function removeRemotely(
  scope: RunScope,
  { relPath, cached }: MissingPath,
  { signal }: StepControl,
): Promise<Removal> {
  const { client, profile, folder, bucket } = scope;
  const isMarker = cached.md5 === FOLDER_MARKER_MD5;
  const stays = { kind: isMarker ? 'forgotten' : 'kept' } as const;
  const { bucketName } = profile;
  const key = keyOf(scope, relPath);

  signal.throwIfAborted();
  const found = await findObject(client, bucketName, key);
  if (!found) return { kind: 'removed' };
  if (await folder.isPresent(relPath)) return stays;
  // A marker that a pull has brought is as good as one of a push.
  const isOwnMarker = isFolderMarker(found) || (found.ContentLength === 0 && isStillSynced(found, cached));
  if (isMarker && !isOwnMarker) return { kind: 'forgotten' };
  if (!isMarker && !isStillSynced(found, cached) && !isOwnWrite(scope, relPath, found))
    return inConflict(scope, { relPath, md5: '' }, found);
  // The object's deletion would take the place of an older version.
  if (hasOwnVersion(found) && (await bucket.isSuspended(client, bucketName)))
    await keepNullVersion(client, { bucketName, key });

  let isNeeded = false;
  const beforeDeleting = async () => {
    signal.throwIfAborted();
    isNeeded = await folder.isPresent(relPath);
    if (isNeeded) throw new Error('The file is back.');
  };
  try {
    if (await removeLookedAt(client, { bucketName, key }, found, beforeDeleting)) return { kind: 'removed' };
  } catch (error) {
    if (isNeeded) return stays;
    throw error;
  }
  const changed = await findObject(client, bucketName, key);
  return changed ? inConflict(scope, { relPath, md5: '' }, changed) : { kind: 'removed' };
}
