/*
 * Pins one entry's score to exact numbers for each tier of points, both whole-query bonuses and
 * the fallback.
 */
import { expect, test } from 'vitest';
import { scoreCatalogEntry } from './scoreCatalogEntry.ts';

const entry = {
  title: 'Browse S3 Express directory buckets',
  path: ['Operate', 'Overview'],
  keywords: 'one zone low-latency',
};

// The letters of "bd" stand in order in the title as well, but the fallback needs three, so only
// "dirbkt" gets its 1.
test.each([
  ['', 1],
  ['browse', 40 + 25],
  [' Browse  EXPRESS ', 40 + 30],
  ['browse s3', 40 + 30 + 25],
  ['express', 30],
  ['rectory', 20],
  ['over', 12],
  ['view', 8],
  ['latency', 6],
  ['tency', 3],
  ['browse zzz', 0],
  ['dirbkt', 1],
  ['zz', 0],
  ['bd', 0],
  ['browse s3 express directory buckets', 40 + 30 * 4 + 50],
])('"%s" scores %i', (query, score) => {
  expect(scoreCatalogEntry(entry, query)).toBe(score);
});
