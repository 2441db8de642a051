import type { Api } from '@corvane/bridge/api.ts';
import type { TableBucket } from '@corvane/bridge/cost/tables.ts';
import { answerOf } from '../../answers/answerOf.ts';

/** Reads all table buckets of a Region. One that is listed twice counts once. */
export async function listAllTableBuckets(
  readPage: Api['zavuTablesListBuckets'],
  region: string,
  maxPages = 100,
): Promise<TableBucket[]> {
  if (!region.trim()) throw new Error('Region is required');
  const buckets = new Map<string, TableBucket>();
  const tokens = new Set<string>();
  let nextToken: string | undefined;
  for (let count = 0; count < maxPages; count++) {
    const page = await answerOf(readPage({ region, nextToken }), 'Could not load table buckets');
    for (const bucket of page.buckets) if (bucket.arn && bucket.name) buckets.set(bucket.arn, bucket);
    nextToken = page.nextToken;
    if (!nextToken) return [...buckets.values()];
    if (tokens.has(nextToken)) throw new Error('S3 Tables returned a repeated continuation token');
    tokens.add(nextToken);
  }
  throw new Error(`Table bucket listing exceeded ${maxPages} pages`);
}

const denials =
  /AccessDenied|not authorized|UnauthorizedOperation|is not authorized to perform|s3tables:ListTableBuckets/i;

/** Why table buckets could not be listed. Who may not see them is told so quietly, as nothing is wrong with the rest. */
export function describeTableBucketsError(error?: string): { kind: 'denied' | 'error'; text: string } {
  const text = error?.trim() || 'Could not load table buckets';
  if (!denials.test(text)) return { kind: 'error', text };
  return {
    kind: 'denied',
    text: 'Table buckets are hidden because this profile cannot call s3tables:ListTableBuckets. Your S3 buckets are not affected.',
  };
}
