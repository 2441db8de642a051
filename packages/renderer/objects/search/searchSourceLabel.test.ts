/*
 * Compares whole labels with expected strings, one table row for each case. A row gives the
 * source, the index status and the number of requests already made, and the single test body
 * passes them on with a fixed region.
 */
import { expect, test } from 'vitest';
import { searchSourceLabel } from './searchSourceLabel.ts';

/**
 * `more` is spread last, so a row can override what the hours imply. With 50 hours, `fresh` is
 * false and the age reads 2d.
 */
const index = (hours: number, more: object = {}) => ({
  indexed: true,
  fresh: hours < 24,
  freshForMs: 86_400_000,
  updatedAt: Date.now() - hours * 3_600_000 - 1000,
  updatedAtBasis: 'report' as const,
  ...more,
});

// The cap shows in two rows: 1,001 objects need 2 requests, while 1e7 would need 10,000 and stop
// at 500.
test.each([
  ['local-index', index(3), undefined, 'via Local Index (inventory from 3h ago) · 0 LIST requests'],
  ['local-index', index(50), undefined, 'via Local Index (inventory from 2d ago) · stale · 0 LIST requests'],
  [
    'local-index',
    index(3, { updatedAtBasis: 'ingest', updatedAt: undefined }),
    undefined,
    'via Local Index (updated unknown age) · 0 LIST requests',
  ],
  ['s3-metadata', undefined, undefined, 'via S3 Metadata table (Athena) · 0 LIST requests'],
  ['live', undefined, undefined, 'via ListObjectsV2 · up to 500 requests (≤$0.0025)'],
  ['live', index(50, { objectCount: 1 }), undefined, 'via ListObjectsV2 · up to 1 request (<$0.0001)'],
  ['live', index(50, { objectCount: 1001 }), undefined, 'via ListObjectsV2 · up to 2 requests (<$0.0001)'],
  ['live', index(50, { objectCount: 1e7 }), undefined, 'via ListObjectsV2 · up to 500 requests (≤$0.0025)'],
  ['live', undefined, 3, 'via ListObjectsV2 · 3 requests (<$0.0001)'],
] as const)('%s', (source, localIndex, requests, label) => {
  expect(searchSourceLabel({ source, localIndex, region: 'us-east-1', requests })).toBe(label);
});
