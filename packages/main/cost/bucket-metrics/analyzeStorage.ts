/*
 * Pages through an object listing and adds up count and bytes, in total and for each storage
 * class. Each page's continuation token leads to the next, until the listing ends or the scan
 * limit is reached. Reaching the limit is a normal result, marked as truncated; a broken listing,
 * too many requests or an inexact sum throws, so partial totals never pass for a result.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { StorageAnalysis, StorageClassTotals } from '@corvane/bridge/cost/bucketMetrics.ts';
import { codedError } from '../../errors/codedError.ts';
import { requireInput } from '../../requests/inputs.ts';
import { listPage } from '../../s3/listing/listPage.ts';

const usualLimit = 10_000;
const highestLimit = 100_000;
/**
 * At 1000 keys a page, the highest limit takes 100 requests; this bound matters when pages come
 * back short or empty.
 */
const mostRequests = 1000;

interface AnalyzedObjects {
  bucketName: string;
  prefix?: string | undefined;
  maxKeys?: number | undefined;
}

/** Counts the objects of a bucket, or of one of its folders, by storage class. What it cannot count exactly, it does not tell. */
export async function analyzeStorage(
  client: () => S3Client,
  { bucketName, prefix, maxKeys = usualLimit }: AnalyzedObjects,
): Promise<StorageAnalysis> {
  const isCount = Number.isInteger(maxKeys) && maxKeys > 0;
  requireInput(isCount, 'Scan limit must be a positive integer', 'ValidationError');
  const scanLimit = Math.min(maxKeys, highestLimit);
  const classes = new Map<string, StorageClassTotals>();
  const tokens = new Set<string>();
  let [totalObjects, totalSize, truncated] = [0, 0, false];
  let token: string | undefined;
  for (let requests = 0; ; requests++) {
    if (requests === mostRequests)
      throw codedError(
        'PaginationLimitExceeded',
        'Storage analysis stopped after 1,000 listing requests. No incomplete totals are shown.',
      );
    // With a limit of 2500 the pages ask for 1000, 1000 and 500 keys.
    const rest = scanLimit - totalObjects;
    const page = await listPage(client(), {
      Bucket: bucketName,
      Prefix: prefix || undefined,
      ContinuationToken: token,
      MaxKeys: Math.min(1000, rest),
    });
    const { Contents = [], IsTruncated = false, NextContinuationToken: next } = page;
    // A server may send more keys than it was asked for; the surplus is not counted, but marks the
    // result as truncated below.
    for (const { StorageClass, Size = 0 } of Contents.slice(0, rest)) {
      const storageClass = StorageClass || 'STANDARD';
      const totals = classes.get(storageClass) ?? { storageClass, objectCount: 0, totalSize: 0 };
      classes.set(storageClass, totals);
      totals.objectCount++;
      totals.totalSize += Size;
      totalObjects++;
      totalSize += Size;
      // Beyond this value adding whole numbers can round silently.
      if (totalSize > Number.MAX_SAFE_INTEGER)
        throw codedError(
          'PrecisionLimitExceeded',
          "This scan exceeds the analyzer's exact byte-count range. No totals are shown.",
        );
    }
    truncated = Contents.length > rest || IsTruncated || !!next;
    // A bucket that holds exactly as many objects as the limit ends here with truncated false.
    if (!truncated || totalObjects === scanLimit) break;
    // Without a token the next request would start from the beginning again, and a repeated one
    // would count the same objects twice.
    if (!next || tokens.has(next))
      throw codedError(
        'InvalidPagination',
        'Storage listing returned a missing or repeated continuation token. Retry analysis; no incomplete totals are shown.',
      );
    tokens.add(next);
    token = next;
  }
  const analyzedAt = new Date().toISOString();
  return { totalObjects, totalSize, truncated, scanLimit, analyzedAt, storageClasses: [...classes.values()] };
}
