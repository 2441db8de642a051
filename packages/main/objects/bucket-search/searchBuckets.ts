import type { S3Client } from '@aws-sdk/client-s3';
import type { FoundObject, SkippedBucket } from '@corvane/bridge/objects/bucketSearch.ts';
import { inLanes } from '../../async/inLanes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { searchKeys } from '../../s3/listing/searchKeys.ts';

/** Ends a search, so that the window is never given more. */
const mostResults = 10_000;

/** How many buckets are searched at the same time: those that take long hold up no others. */
const bucketsAtOnce = 4;

interface SearchedBucket {
  bucketName: string;
  results: FoundObject[];
  /** Why the bucket was not searched to its end. */
  error?: string;
}

/** Finds the keys that contain a text, in the order of the buckets and then of their listings. */
export async function searchBuckets(
  getClient: () => S3Client,
  bucketNames: string[],
  { pattern, maxResultsPerBucket }: { pattern: string; maxResultsPerBucket: number },
): Promise<{ results: FoundObject[]; skippedBuckets: SkippedBucket[]; globalLimitReached: boolean }> {
  let room = mostResults;
  const buckets = bucketNames.map((bucketName): SearchedBucket => ({ bucketName, results: [] }));

  const search = async ({ bucketName, results }: SearchedBucket) => {
    const list = (ContinuationToken?: string) =>
      listPage(getClient(), { Bucket: bucketName, ContinuationToken });
    for await (const { hits } of searchKeys(list, pattern)) {
      const wanted = hits.slice(0, Math.min(room, maxResultsPerBucket - results.length));
      for (const hit of wanted) results.push({ bucketName, ...hit });
      room -= wanted.length;
      if (room === 0 || results.length === maxResultsPerBucket) return;
    }
  };

  await inLanes(bucketsAtOnce, buckets, async (bucket) => {
    if (room === 0) return;
    try {
      await search(bucket);
    } catch (error) {
      // Fails as well where the whole search has ended, and not just that of one bucket.
      getClient();
      bucket.error = messageOf(error) || 'Access denied or unknown error';
    }
  });
  return {
    results: buckets.flatMap(({ results }) => results),
    skippedBuckets: buckets.flatMap(({ bucketName, error }) => (error ? { bucketName, error } : [])),
    globalLimitReached: room === 0,
  };
}
