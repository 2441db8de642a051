/*
 * Fetches one page of versions and delete markers and turns the SDK's fields into those of the
 * window. Both next markers go back with the page, and the caller hands them in again to get the
 * following one.
 */
import type { DeleteMarkerEntry, S3Client } from '@aws-sdk/client-s3';
import type { DeleteMarker, VersionPage, versionRequests } from '@corvane/bridge/bucket-settings/versions.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { listVersionPage } from '../../s3/listing/listByMarkers.ts';

/** One page of the versions and deletions of all keys under a prefix. */
export async function listVersions(
  client: S3Client,
  {
    bucketName,
    prefix,
    keyMarker,
    versionIdMarker,
    maxKeys,
  }: InputOf<typeof versionRequests.listObjectVersions>,
): Promise<VersionPage> {
  // Empty texts are left out of the request rather than sent as markers. A `maxKeys` of 0 or none
  // becomes 100.
  const page = await listVersionPage(client, {
    Bucket: bucketName,
    Prefix: prefix || undefined,
    KeyMarker: keyMarker || undefined,
    VersionIdMarker: versionIdMarker || undefined,
    MaxKeys: maxKeys || 100,
  });
  return {
    versions: (page.Versions ?? []).map((version) => ({
      ...describe(version),
      size: version.Size,
      storageClass: version.StorageClass,
      eTag: version.ETag,
    })),
    deleteMarkers: (page.DeleteMarkers ?? []).map(describe),
    nextKeyMarker: page.NextKeyMarker,
    nextVersionIdMarker: page.NextVersionIdMarker,
    isTruncated: page.IsTruncated,
  };
}

/**
 * Holds what versions and delete markers have in common; size, storage class and ETag are added
 * for versions alone.
 */
function describe({ Key, VersionId, IsLatest, LastModified, Owner }: DeleteMarkerEntry): DeleteMarker {
  return {
    key: Key,
    versionId: VersionId,
    isLatest: IsLatest,
    lastModified: LastModified?.toISOString(),
    owner: Owner?.DisplayName,
  };
}
