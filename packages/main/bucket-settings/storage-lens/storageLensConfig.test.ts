/*
 * Checks the configuration built from a storage lens spec by comparing plain objects, so nothing
 * is sent to AWS. One base spec asks for as little as possible, and each test spreads its own
 * changes over it. The cases cover the metrics, the export with its prefix, and the partition in
 * bucket ARNs.
 */
import type { StorageLensSpec } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import { expect, test } from 'vitest';
import { buildStorageLensConfiguration } from './storageLensConfig.ts';

const spec: StorageLensSpec = {
  id: 'team',
  enabled: true,
  scope: { type: 'all' },
  activityMetrics: false,
  advancedMetrics: false,
};
const on = { IsEnabled: true };
const free = { ActivityMetrics: { IsEnabled: false } };

// The account ID shows up nowhere here, as it is needed only for an export.
test('asks for free metrics of all buckets unless more is chosen', () => {
  expect(buildStorageLensConfiguration(spec, '1', 'eu-west-1')).toEqual({
    Id: 'team',
    IsEnabled: true,
    AccountLevel: { ...free, BucketLevel: free },
  });
});

test('asks for what is billed at both levels, and for an export', () => {
  const more = {
    activityMetrics: true,
    advancedMetrics: true,
    export: { bucket: 'reports', prefix: ' lens/ ' },
  };
  const metrics = {
    ActivityMetrics: on,
    AdvancedCostOptimizationMetrics: on,
    AdvancedDataProtectionMetrics: on,
  };
  expect(buildStorageLensConfiguration({ ...spec, ...more }, '1', 'eu-west-1')).toEqual({
    Id: 'team',
    IsEnabled: true,
    AccountLevel: { ...metrics, BucketLevel: metrics },
    DataExport: {
      S3BucketDestination: {
        Format: 'CSV',
        OutputSchemaVersion: 'V_1',
        AccountId: '1',
        Arn: 'arn:aws:s3:::reports',
        Prefix: 'lens/',
        Encryption: { SSES3: {} },
      },
    },
  });
  // A prefix of blanks is trimmed to nothing and must be left out altogether. That needs a check
  // of its own, because `toMatchObject` passes over properties it was not told of.
  const blank = { bucket: 'reports', prefix: ' ', format: 'Parquet' as const };
  const { DataExport } = buildStorageLensConfiguration({ ...spec, export: blank }, '1', 'eu-west-1');
  expect(DataExport?.S3BucketDestination).toMatchObject({ Format: 'Parquet' });
  expect(DataExport?.S3BucketDestination).not.toHaveProperty('Prefix');
});

test.each([
  ['cn-north-1', 'aws-cn'],
  ['us-gov-east-1', 'aws-us-gov'],
  ['eu-west-1', 'aws'],
])('names buckets as %s does', (homeRegion, partition) => {
  // The order "b", "a" shows that buckets are not sorted.
  const scope = { type: 'buckets' as const, buckets: ['b', 'a'] };
  const { Include } = buildStorageLensConfiguration({ ...spec, scope }, '1', homeRegion);
  expect(Include).toEqual({ Buckets: [`arn:${partition}:s3:::b`, `arn:${partition}:s3:::a`] });
});
