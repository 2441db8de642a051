/*
 * Checks which sentence `validateStorageLensSpec` gives for a dashboard, or that it gives none.
 * Each row of the table lays one change over a valid spec, so the result comes from that change
 * alone.
 */
import { expect, test } from 'vitest';
import { type StorageLensSpec, validateStorageLensSpec } from './storageLensSpec.ts';

/**
 * Must stay valid itself, or the rows that expect `undefined` fail.
 */
const all: StorageLensSpec = {
  id: 'team',
  enabled: true,
  scope: { type: 'all' },
  activityMetrics: false,
  advancedMetrics: false,
};
const name = 'Dashboard name must be 1-64 letters, numbers, hyphens, underscores or periods.';
const invalid = (text: string, what: string) => `"${text}" is not a valid ${what}.`;

// Lengths sit at the limits: an id of 64 passes and 65 fails, while bucket names of 2 and 64 fall
// just outside 3 to 63. "team\n" fails because `$` without the `m` flag matches only at the very
// end.
test.each<[string | undefined, object | undefined]>([
  ['Configuration details are required.', undefined],
  [undefined, { id: 'a-B_1.'.padEnd(64, 'x') }],
  [name, { id: 'x'.repeat(65) }],
  [name, { id: 'a/b' }],
  [name, { id: 'team\n' }],
  ['That name is reserved for the default dashboard.', { id: 'default-account-dashboard' }],
  ['Choose which buckets the dashboard includes.', { scope: { type: 'prefixes' } }],
  ['Choose which buckets the dashboard includes.', { scope: undefined }],
  ['Select at least one bucket.', { scope: { type: 'buckets', buckets: [] } }],
  [undefined, { scope: { type: 'buckets', buckets: ['logs-2024', 'a.b'] } }],
  [invalid('Bad_Name', 'bucket name'), { scope: { type: 'buckets', buckets: ['logs-2024', 'Bad_Name'] } }],
  ...['xn--abc', 'a..b', 'ab', '-abc', 'x'.repeat(64)].map((bucket): [string, object] => [
    invalid(bucket, 'bucket name'),
    { scope: { type: 'buckets', buckets: [bucket] } },
  ]),
  ['Select at least one Region.', { scope: { type: 'regions' } }],
  [
    invalid('us-east', 'AWS Region'),
    { scope: { type: 'regions', regions: ['us-gov-west-1', 'eu-west-1', 'us-east'] } },
  ],
  ['Enter a valid export destination bucket name.', { export: { bucket: '' } }],
  ['Export format must be CSV or Parquet.', { export: { bucket: 'reports', format: 'JSON' } }],
  [undefined, { export: { bucket: 'reports', format: '' } }],
])('%s', (fault, change) => {
  // `change &&` passes `undefined` on as it is; spread, it would leave the valid `all`.
  expect(validateStorageLensSpec(change && ({ ...all, ...change } as StorageLensSpec))).toBe(fault);
});
