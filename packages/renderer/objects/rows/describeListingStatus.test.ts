/*
 * Checks how the facts of a listing turn into words. One base listing serves every case, and each
 * case spreads its own changes over it, so a row names only what matters to it. The first table
 * looks at the count alone, the second test at source, snapshot and timing.
 */
import { expect, test } from 'vitest';
import { formatCount } from '../../text/formatNumbers.ts';
import { describeListingStatus, type ListingStatus } from './describeListingStatus.ts';

const listing: ListingStatus = {
  source: 's3',
  latencyMs: 99.94,
  loaded: 1000,
  total: undefined,
  hasMore: true,
  isContinuous: true,
  indexUpdatedAt: undefined,
};
const thousand = formatCount(1000);

// A total of 999 is below the 1000 loaded, so it is ignored and the loaded number stands. Without
// `isContinuous` only the total can give a count.
test.each([
  [{ total: 4321 }, `${thousand} of ${formatCount(4321)} loaded`],
  [{}, `${thousand} loaded so far`],
  [{ hasMore: false }, `${thousand} objects`],
  [{ loaded: 1, hasMore: false }, '1 object'],
  [{ total: 999, hasMore: false }, `${thousand} objects`],
  [{ isContinuous: false }, undefined],
  [{ isContinuous: false, total: 1 }, '1 object'],
])('a listing with %o counts as "%s"', (changes, count) =>
  expect(describeListingStatus({ ...listing, ...changes, showTiming: false }).count).toBe(count),
);

test('a listing tells its source, its age and, to developers, its speed', () => {
  expect(describeListingStatus({ ...listing, indexUpdatedAt: 5, showTiming: true })).toMatchObject({
    sourceLabel: 'Live S3',
    live: true,
    snapshot: undefined,
    timing: '99.9 ms',
  });
  // At 100 ms and above the time is rounded and grouped, so 1250.4 gives 1250; below that it keeps
  // one decimal, so 99.94 gives 99.9.
  const indexed = { ...listing, source: 'local-index', latencyMs: 1250.4, indexUpdatedAt: 5 } as const;
  expect(describeListingStatus({ ...indexed, showTiming: true })).toMatchObject({
    sourceLabel: 'Local Index',
    live: false,
    snapshot: `Snapshot from ${new Date(5).toLocaleString()}`,
    timing: `${formatCount(1250)} ms`,
  });
  expect(describeListingStatus({ ...listing, showTiming: false }).timing).toBeUndefined();
});
