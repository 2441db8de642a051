/*
 * Reads one page of the objects under a zone's own key prefix and turns them into plain records
 * for the window.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { DropZone, DropZoneUpload } from '@corvane/bridge/delivery/dropZones.ts';
import { numberWithin } from '../../requests/inputs.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { keyPrefixOf } from './zoneKeys.ts';

const pageSize = numberWithin(1, 1000, Math.floor);

/** The first of what has been uploaded into a zone. */
export async function listUploads(
  client: () => S3Client,
  zone: DropZone,
  maxKeys: unknown,
): Promise<{ uploads: DropZoneUpload[]; truncated: boolean }> {
  const { Contents = [], IsTruncated = false } = await listPage(client(), {
    Bucket: zone.bucketName,
    Prefix: keyPrefixOf(zone),
    MaxKeys: pageSize(maxKeys, 100),
  });
  // Dates become ISO text, and an object without one gets no `lastModified` field at all.
  const uploads = Contents.map(({ Key = '', Size = 0, LastModified, ETag = '' }) => ({
    key: Key,
    size: Size,
    ...(LastModified && { lastModified: LastModified.toISOString() }),
    etag: ETag,
  }));
  // There is no token to go on from; `truncated` only tells that more exists.
  return { uploads, truncated: IsTruncated };
}
