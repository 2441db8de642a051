/*
 * Turns the window's spec into the configuration object that S3 Control takes, without sending
 * anything. Optional parts are spread in only when chosen, so what was not asked for is missing
 * from the result rather than empty.
 */
import type { StorageLensConfiguration } from '@aws-sdk/client-s3-control';
import type { StorageLensSpec } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { partitionOf } from '../../s3/partitionOf.ts';

/** What AWS is told of a new dashboard. It does not publish its figures to CloudWatch. */
export function buildStorageLensConfiguration(
  { id, enabled, scope, activityMetrics, advancedMetrics, export: destination }: StorageLensSpec,
  accountId: string,
  homeRegion: string,
): StorageLensConfiguration {
  // The partition follows from the home Region: with "cn-north-1", bucket "b" becomes
  // "arn:aws-cn:s3:::b".
  const arnOf = (bucket: string) => toBucketArn(bucket, partitionOf(homeRegion));
  const metrics = {
    ActivityMetrics: { IsEnabled: activityMetrics },
    ...(advancedMetrics && {
      AdvancedCostOptimizationMetrics: { IsEnabled: true },
      AdvancedDataProtectionMetrics: { IsEnabled: true },
    }),
  };
  // Trimmed before it is tested below, so " lens/ " gives "lens/" and " " gives no Prefix.
  const prefix = destination?.prefix?.trim();
  return {
    Id: id,
    IsEnabled: enabled,
    AccountLevel: { ...metrics, BucketLevel: metrics },
    ...(scope.type === 'buckets' && { Include: { Buckets: scope.buckets.map(arnOf) } }),
    ...(scope.type === 'regions' && { Include: { Regions: scope.regions } }),
    ...(destination && {
      DataExport: {
        S3BucketDestination: {
          Format: destination.format || 'CSV',
          OutputSchemaVersion: 'V_1',
          AccountId: accountId,
          Arn: arnOf(destination.bucket),
          ...(prefix && { Prefix: prefix }),
          Encryption: { SSES3: {} },
        },
      },
    }),
  };
}
