/*
 * Pages through a bucket's listing until it ends or has yielded more than maxObjects keys, and
 * tells whether something was left out. Going past the limit is deliberate: a bucket with exactly
 * as many objects as allowed still counts as wholly listed.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { PiiScanOptions } from '@corvane/bridge/security-scan/scans.ts';
import { listPage } from '../../s3/listing/listPage.ts';

export interface ScannedObject {
  key: string;
  size?: number | undefined;
  lastModified?: number | undefined;
}

/** The first objects of a bucket, as many as a scan may look at. Folders' own markers are none. */
export async function listScannedObjects(
  client: S3Client,
  bucket: string,
  { prefix, maxObjects, requireCompleteScan }: PiiScanOptions,
): Promise<{ objects: ScannedObject[]; hasMore: boolean }> {
  const objects: ScannedObject[] = [];
  let ContinuationToken: string | undefined;
  do {
    const page = await listPage(client, { Bucket: bucket, Prefix: prefix || undefined, ContinuationToken });
    for (const { Key = '', Size, LastModified } of page.Contents ?? [])
      if (!Key.endsWith('/')) objects.push({ key: Key, size: Size, lastModified: LastModified?.getTime() });
    ContinuationToken = page.NextContinuationToken;
  } while (ContinuationToken && objects.length <= maxObjects);
  // With maxObjects 5000 and pages of 1000 keys, the loop goes on at 5000 and stops at 6000:
  // hasMore is true and 5000 are returned.
  const hasMore = objects.length > maxObjects;
  if (hasMore && requireCompleteScan)
    throw new Error(
      'Security scan object limit reached. Increase the approved scan limit or use a smaller scope; this run is incomplete.',
    );
  return { objects: objects.slice(0, maxObjects), hasMore };
}
