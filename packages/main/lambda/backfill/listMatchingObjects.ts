/*
 * Pages through a bucket and collects the objects that fit a trigger's prefix and suffix, up to a
 * limit. S3 narrows by prefix only, so the suffix is checked here and many pages may be read for
 * few matches. A stop between pages ends the listing without an error, and the caller has to look
 * at the signal itself.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { keyMatchesFilter } from '../trigger-modes/keyMatchesFilter.ts';

export interface MatchingObject {
  key: string;
  size: number;
  eTag?: string | undefined;
}

interface ListingOptions extends KeyFilter {
  bucketName: string;
  limit: number;
  /** Ends it before its next page. */
  signal?: AbortSignal;
  onPage?: (count: number) => void;
}

/** Lists the objects for which a trigger would start its function. `truncated` where there are more than wanted. */
export async function listMatchingObjects(
  client: () => S3Client,
  { bucketName, prefix, suffix, limit, signal, onPage }: ListingOptions,
): Promise<{ objects: MatchingObject[]; truncated: boolean }> {
  const objects: MatchingObject[] = [];
  let ContinuationToken: string | undefined;
  do {
    if (signal?.aborted) break;
    const page = await listPage(client(), {
      Bucket: bucketName,
      Prefix: prefix || undefined,
      ContinuationToken,
      MaxKeys: 1000,
    });
    for (const { Key: key = '', Size: size = 0, ETag: eTag } of page.Contents ?? []) {
      if (key.endsWith('/') || !keyMatchesFilter(key, prefix, suffix)) continue;
      // Checked before adding, so only a further match makes it truncated: with a limit of 2,
      // exactly two matches are complete and a third is not.
      if (objects.length === limit) return { objects, truncated: true };
      objects.push({ key, size, eTag });
    }
    onPage?.(objects.length);
    ContinuationToken = page.NextContinuationToken;
  } while (ContinuationToken);
  return { objects, truncated: false };
}
