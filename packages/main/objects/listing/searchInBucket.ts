/*
 * Searches a bucket by reading its keys page by page and matching them here, since an S3 listing
 * can filter by prefix only. A search ends with the listing, with enough hits or at the cap on
 * requests, and truncated stands for that cap alone. Refused input and failures come back as a
 * reply without results, so hits gathered before a failing page are dropped.
 */
import type { BucketKeySearch, KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import { failureOf } from '../../answer.ts';
import type { SessionClients } from '../../connections/index.ts';
import { isFilled } from '../../inputs.ts';
import { listPage } from './listPage.ts';

const mostRequests = 500;

interface KeySearch {
  bucketName: string;
  pattern: string;
  maxResults?: number;
}

/** Finds the keys that contain a text, whatever its case, by reading the bucket's listing from its start. */
export async function searchInBucket(
  clients: SessionClients,
  { bucketName, pattern, maxResults }: KeySearch,
): Promise<BucketKeySearch> {
  if (!isFilled(bucketName)) return { success: false, error: 'bucketName is required.', results: [] };
  if (!isFilled(pattern)) return { success: false, error: 'pattern is required.', results: [] };
  // Both sides are compared in lower case, and blanks around the pattern do not count: " Cat "
  // finds "photos/CAT.png".
  const wanted = pattern.trim().toLowerCase();
  const limit = resultLimit(maxResults);
  try {
    const client = clients.getClient();
    const results: KeySearchHit[] = [];
    let [listRequests, scannedObjects, truncated] = [0, 0, false];
    let next: string | undefined;
    do {
      const page = await listPage(client, {
        Bucket: bucketName.trim(),
        MaxKeys: 1000,
        ContinuationToken: next,
      });
      const objects = page.Contents ?? [];
      listRequests++;
      scannedObjects += objects.length;
      for (const { Key = '', Size = 0, LastModified } of objects) {
        if (results.length >= limit) break;
        if (!Key.toLowerCase().includes(wanted)) continue;
        results.push({
          key: Key,
          size: Size,
          lastModified: LastModified?.toISOString() ?? '',
          isFolder: Key.endsWith('/'),
        });
      }
      next = page.NextContinuationToken;
      if (results.length >= limit) break;
      // If page 500 is also the last, next is undefined and the search was complete, so it is not
      // truncated.
      truncated = listRequests === mostRequests && next !== undefined;
    } while (next && !truncated);
    if (truncated) console.warn(`[IPC searchInBucket] Stopped after ${mostRequests} LIST requests.`);
    return {
      success: true as const,
      results,
      truncated,
      listRequests,
      scannedObjects,
      maxListRequests: mostRequests,
    };
  } catch (error) {
    const failure = failureOf(error, 'Unknown error searching bucket.');
    return { success: false, error: failure.error, results: [] };
  }
}

/** How many hits end a search: 200 unless given, and 1 to 10,000. */
function resultLimit(maxResults: unknown): number {
  // Undefined, 0 and text that is no number become 200, while -5 becomes 1 and 50,000 becomes
  // 10,000.
  return Math.min(10_000, Math.max(1, Number(maxResults) || 200));
}
