/*
 * Asks S3 for the versions under a key and turns those of exactly this key into the app's own
 * form.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { FileVersion } from '@corvane/bridge/folder-sync/conflicts.ts';
import { listVersionsInRow } from '../../s3/listing/listByMarkers.ts';
import { keyOf, type RunScope } from '../steps/step.ts';

/** Lists the versions of a synced file's object, the newest first: those of the first 100 at most. */
export async function listFileVersions(
  client: S3Client,
  place: Pick<RunScope, 'profile' | 'oddKeys'>,
  relPath: string,
  limit: number,
): Promise<FileVersion[]> {
  const key = keyOf(place, relPath);
  // A limit of 0 still asks for one entry, and 500 asks for 100; the slice below then cuts to the
  // limit.
  const { entries } = await listVersionsInRow(client, {
    Bucket: place.profile.bucketName,
    Prefix: key,
    MaxKeys: Math.min(Math.max(Math.floor(limit), 1), 100),
  });
  // The prefix also finds longer keys, such as "a.bak" for "a". They sort after the key itself, so
  // they take no place from its versions.
  return entries
    .filter(({ Key }) => Key === key)
    .slice(0, Math.max(limit, 0))
    .map(({ VersionId, LastModified, Size, ETag, IsLatest, isDeleteMarker }) => ({
      versionId: VersionId ?? 'null',
      lastModified: LastModified?.getTime() ?? null,
      size: isDeleteMarker ? 0 : (Size ?? 0),
      etag: isDeleteMarker ? null : (ETag ?? null),
      isLatest: IsLatest === true,
      isDeleteMarker,
    }));
}
