/*
 * Searches a bucket page by page and gathers hits until there are enough, the listing ends, or the
 * requests are used up. Pages come from a generator that lists only when the loop wants another,
 * so leaving the loop also ends the requests. Failures are answered as a result with `success:
 * false` instead of being thrown.
 */
import type { BucketKeySearch, KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import type { SessionClients } from '../../connections/index.ts';
import { failureOf } from '../../requests/answer.ts';
import { isFilled } from '../../requests/inputs.ts';
import { listPage } from './listPage.ts';
import { searchKeys } from './searchKeys.ts';

/**
 * With up to 1000 keys a page, a search looks at no more than 500,000 objects.
 */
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
  const limit = resultLimit(maxResults);
  try {
    const client = clients.getClient();
    const pages = searchKeys(
      (ContinuationToken) =>
        listPage(client, { Bucket: bucketName.trim(), MaxKeys: 1000, ContinuationToken }),
      pattern.trim(),
    );
    const results: KeySearchHit[] = [];
    let [listRequests, scannedObjects, truncated] = [0, 0, false];
    for await (const { hits, scanned, hasMore } of pages) {
      listRequests++;
      scannedObjects += scanned;
      // Takes only what is still lacking: with a limit of 200 and 195 results, at most 5 hits of
      // this page.
      for (const hit of hits.slice(0, limit - results.length))
        results.push({ ...hit, isFolder: hit.key.endsWith('/') });
      if (results.length >= limit) break;
      // A listing that ends exactly with request 500 is complete. A search that stops at its limit
      // leaves the loop before this and stays `false`.
      truncated = listRequests === mostRequests && hasMore;
      if (truncated) break;
    }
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
    // Hits from earlier pages are dropped when a later page fails.
    const failure = failureOf(error, 'Unknown error searching bucket.');
    return { success: false, error: failure.error, results: [] };
  }
}

/** How many hits end a search: 200 unless given, and 1 to 10,000. */
function resultLimit(maxResults: unknown): number {
  // What is no number, and 0 too, becomes 200; -5 becomes 1, and 2.3 becomes 3.
  return Math.min(10_000, Math.max(1, Math.ceil(Number(maxResults)) || 200));
}
