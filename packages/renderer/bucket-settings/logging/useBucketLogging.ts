import { loggingServicePrincipal } from '@corvane/bridge/bucket-settings/logging.ts';
import { useChange, useRead } from '../../requests/index.ts';

/** Where a log goes: into a bucket, below a prefix that can be empty. */
export interface LogDestination {
  targetBucket: string;
  targetPrefix: string;
}

/** Where the log of all requests to a bucket is written, if it is. */
export function useBucketLogging(bucketName: string) {
  return useRead({
    key: ['bucketLogging', bucketName],
    request: () => api.getBucketLogging({ bucketName }),
    reason: 'Unable to load logging configuration',
    staleTime: 0,
  });
}

interface LoggingChange {
  bucketName: string;
  /** `null` switches it off. */
  logging: LogDestination | null;
}

/** Switches the log of a bucket on or off. */
export function usePutBucketLogging() {
  return useChange({
    request: (change: LoggingChange) => api.putBucketLogging(change),
    touches: ({ bucketName }) => [['bucketLogging', bucketName]],
  });
}

/** Switches it on, and lets S3 write into the target's bucket, once the user has accepted that change of its policy. */
export function usePutBucketLoggingWithGrant() {
  return useChange({
    request: (change: LoggingChange & { logging: LogDestination }) =>
      api.putBucketLogging({ ...change, grantDeliveryPermission: true, confirmDeliveryPermission: true }),
    touches: ({ bucketName, logging }) => [
      ['bucketLogging', bucketName],
      ['loggingDeliveryPlan', bucketName],
      ['bucketPolicy', logging.targetBucket],
    ],
    name: 'Log delivery',
    review: ({ bucketName, logging: { targetBucket, targetPrefix } }) => ({
      operation: 's3-object-mutation',
      resource: `s3://${targetBucket} bucket policy (log delivery from ${bucketName})`,
      usage: { requestCount: 4 },
      permissions: [
        's3:GetBucketLogging',
        's3:GetBucketAcl',
        's3:GetBucketPolicy',
        's3:PutBucketPolicy',
        's3:PutBucketLogging',
        'sts:GetCallerIdentity',
      ],
      details: [
        `Adds one statement to the bucket policy of ${targetBucket}, allowing ${loggingServicePrincipal} to s3:PutObject under ${targetBucket}/${targetPrefix}* only for logs from ${bucketName} in this account.`,
        'Existing policy statements are kept unchanged; nothing is added if an equivalent statement already exists.',
        'Log files are stored in the target bucket and billed as S3 storage and PUT requests.',
      ],
    }),
  });
}
