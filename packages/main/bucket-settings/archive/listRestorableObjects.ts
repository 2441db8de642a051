/*
 * Reads a bucket's listing page by page and keeps the objects whose class is in
 * `restorableClasses`, until the limit is reached or the listing ends. The filter runs here, after
 * each page has arrived, so a page can add nothing and the loop still goes on.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import {
  type glacierRequests,
  type RestorableObject,
  restorableClasses,
} from '@corvane/bridge/bucket-settings/archive.ts';
import type { InputOf } from '@corvane/bridge/declare.ts';
import { listPage } from '../../s3/listing/listPage.ts';

const most = 5000;

/** Finds the first objects below a prefix that may have to be restored. `truncated` says that there may be more. */
export async function listRestorableObjects(
  client: () => S3Client,
  { bucketName, prefix, maxKeys }: InputOf<typeof glacierRequests.listRestorableObjects>,
): Promise<{ objects: RestorableObject[]; truncated: boolean }> {
  // 0 becomes 1, 2.7 becomes 2 and 9,000 becomes 5,000; a missing or non-finite number gives
  // 1,000.
  const limit = Number.isFinite(maxKeys) ? Math.min(Math.max(Math.floor(maxKeys!), 1), most) : 1000;
  const found: RestorableObject[] = [];
  let token: string | undefined;
  do {
    const page = await listPage(client(), {
      Bucket: bucketName,
      Prefix: prefix,
      MaxKeys: 1000,
      ContinuationToken: token,
    });
    for (const { Key: key = '', Size: size = 0, StorageClass = '', LastModified } of page.Contents ?? []) {
      if (!restorableClasses.includes(StorageClass)) continue;
      found.push({ key, size, storageClass: StorageClass, lastModified: LastModified?.toISOString() });
    }
    token = page.NextContinuationToken;
  } while (token && found.length < limit);
  // The last page may bring more than the limit, hence the slice. A token left over also counts as
  // truncated, even if no later object would match.
  return { objects: found.slice(0, limit), truncated: token !== undefined || found.length > limit };
}
