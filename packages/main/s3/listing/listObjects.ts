/*
 * Answers a request for one page of a bucket and turns S3's reply into rows for folders and
 * objects. Failures while listing come back as a result without objects instead of being thrown,
 * so callers have to look at `success`. To go on, they hand `nextContinuationToken` back as
 * `continuationToken`.
 */
import type { ListedObject, ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';
import type { S3ClientManager } from '../../connections/index.ts';
import { failureOf } from '../../requests/answer.ts';
import { isFilled } from '../../requests/inputs.ts';
import { listPage } from './listPage.ts';

/** What to tell the user in place of S3's own words. */
const sentences: Record<string, (bucketName: string) => string> = {
  AccessDenied: () => 'Access denied. You do not have permission to list objects in this bucket.',
  NoSuchBucket: (bucketName) => `The bucket "${bucketName}" does not exist.`,
  InvalidBucketName: (bucketName) => `The bucket name "${bucketName}" is not valid.`,
};

/** Lists one page of one folder: its folders first, then its objects. With the folders' contents, only objects. */
export async function listObjectsForBucket(
  clients: Pick<S3ClientManager, 'getClient' | 'regionOf'>,
  { bucketName, prefix, continuationToken, maxKeys, withFolderContents }: ListObjectsRequest,
): Promise<ObjectListing> {
  if (!isFilled(bucketName)) return { success: false, error: 'bucketName is required.', objects: [] };
  try {
    // With the delimiter, S3 groups what lies deeper: for the prefix "a/", the key "a/b/c.txt"
    // shows only as the folder "a/b/", while "a/d.txt" comes as an object. An empty prefix or
    // token becomes `undefined`, so it is left out of the request.
    const page = await listPage(clients.getClient(), {
      Bucket: bucketName.trim(),
      Delimiter: withFolderContents === true ? undefined : '/',
      Prefix: prefix || undefined,
      ContinuationToken: continuationToken || undefined,
      MaxKeys: maxKeys,
    });
    const objects: ListedObject[] = [];
    // Folders come first within this page only; a later page may bring more of them.
    for (const { Prefix = '' } of page.CommonPrefixes ?? []) {
      objects.push({ key: Prefix, size: 0, isFolder: true });
    }
    for (const { Key = '', LastModified, Size = 0, StorageClass } of page.Contents ?? []) {
      // The folder's own marker is no part of what is in it.
      if (Key === prefix) continue;
      objects.push({
        key: Key,
        lastModified: LastModified,
        size: Size,
        isFolder: false,
        storageClass: StorageClass,
      });
    }
    return {
      success: true,
      objects,
      nextContinuationToken: page.NextContinuationToken,
      isTruncated: page.IsTruncated ?? false,
      region: clients.regionOf(bucketName.trim()),
    };
  } catch (error) {
    const failure = failureOf(error, 'Unknown error listing objects.');
    // The spread comes first so that a sentence can replace its `error`. Other codes keep their
    // own text, and for AccessDenied the replaced one stays in `denial`.
    return {
      ...failure,
      error: sentences[failure.code]?.(bucketName) ?? failure.error,
      ...(failure.code === 'AccessDenied' && { denial: failure.error }),
      objects: [],
    };
  }
}
