import type { S3Client } from '@aws-sdk/client-s3';
import type { ComparedObject } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import type { Place } from './place.ts';

interface PlaceListing {
  objects: ComparedObject[];
  /** How many LIST requests that took. */
  pages: number;
  /** There are more objects than were listed. */
  truncated: boolean;
}

/** Lists up to so many objects of a place, as far as their keys are wanted. */
export async function listPlace(
  client: () => S3Client,
  { bucket, prefix }: Place,
  limit: number,
  isWanted: (key: string) => boolean,
): Promise<PlaceListing> {
  const objects: ComparedObject[] = [];
  let pages = 0;
  let next: string | undefined;
  let truncated: boolean;
  do {
    const page = await listPage(client(), {
      Bucket: bucket,
      Prefix: prefix || undefined,
      MaxKeys: Math.min(1000, limit - objects.length),
      ContinuationToken: next,
    });
    pages += 1;
    for (const { Key = '', Size = 0, LastModified, ETag } of page.Contents ?? []) {
      if (!isWanted(Key)) continue;
      objects.push({ key: Key, size: Size, lastModified: LastModified?.toISOString(), eTag: ETag });
    }
    next = page.NextContinuationToken;
    truncated = page.IsTruncated === true || next !== undefined;
  } while (next && objects.length < limit);
  return { objects, pages, truncated };
}
