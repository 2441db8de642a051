import { HeadBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import type { AccountSearch } from '@corvane/bridge/objects/allAccounts.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { searchKeys } from '../../s3/listing/searchKeys.ts';
import type { SearchLimits } from './searchLimits.ts';

/** Searches a bucket in the index on this computer; nothing when it has to be asked itself. */
export type SearchLocalIndex = (
  bucketName: string,
  text: string,
  limit: number,
) => Promise<
  | { results: { key: string; size: number; lastModified: string }[]; updatedAt: number | null }
  | null
  | undefined
>;

export interface KeySearch {
  /** In lower case. */
  text: string;
  limits: SearchLimits;
  searchLocalIndex?: SearchLocalIndex | undefined;
}

/** Adds to what a search has found the keys of one bucket. */
export async function searchBucket(
  found: AccountSearch,
  client: S3Client,
  { bucketName, isAtAws }: { bucketName: string; isAtAws: boolean },
  search: KeySearch,
): Promise<void> {
  // The index knows buckets at AWS. A compatible server may have another of the same name.
  if (isAtAws && (await searchIndex(found, bucketName, search))) return;
  const region = isAtAws ? await regionOf(client, bucketName) : await client.config.region();
  await searchLive(found, client, { bucketName, ...(region && { region }) }, search);
}

/** Answers from the index, and tells whether it knows the bucket. */
async function searchIndex(
  found: AccountSearch,
  bucketName: string,
  { text, limits, searchLocalIndex }: KeySearch,
): Promise<boolean> {
  const indexed = await searchLocalIndex?.(bucketName, text, limits.maxResultsPerBucket).catch(() => null);
  if (!indexed) return false;
  const { accountId, accountLabel } = found;
  for (const { key, size, lastModified } of indexed.results)
    found.results.push({
      accountId,
      accountLabel,
      bucketName,
      key,
      size,
      lastModified,
      source: 'local-index',
    });
  found.indexedBuckets.push({ bucketName, updatedAt: indexed.updatedAt, matched: indexed.results.length });
  return true;
}

/** Where a bucket is. Whoever may not know that may not list the bucket either, which then says why. */
async function regionOf(client: S3Client, bucketName: string): Promise<string | undefined> {
  const head = await client.send(new HeadBucketCommand({ Bucket: bucketName })).catch(() => undefined);
  return head?.BucketRegion;
}

/** Reads the bucket's listing from its start, until a limit is reached. */
async function searchLive(
  found: AccountSearch,
  client: S3Client,
  bucket: { bucketName: string; region?: string },
  { text, limits }: KeySearch,
): Promise<void> {
  const { accountId, accountLabel } = found;
  let room = limits.maxResultsPerBucket;
  let left = limits.maxObjectsScannedPerBucket;
  const pages = searchKeys((ContinuationToken) => {
    found.listRequests += 1;
    return listPage(client, {
      Bucket: bucket.bucketName,
      MaxKeys: Math.min(1000, left),
      ContinuationToken,
    });
  }, text);
  for await (const { hits, scanned, hasMore } of pages) {
    found.scannedObjects += scanned;
    left -= scanned;
    for (const hit of hits.slice(0, room)) found.results.push({ accountId, accountLabel, ...bucket, ...hit });
    room -= hits.length;
    const isFull = room <= 0 || left <= 0;
    if (room < 0 || (isFull && hasMore)) found.truncatedBuckets.push(bucket.bucketName);
    if (isFull) return;
  }
}
