import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** What writes the logs of S3, as policies name it. */
export const loggingServicePrincipal = 'logging.s3.amazonaws.com';

/** Where the log of all requests to a bucket is written. */
export interface LogTarget {
  targetBucket: string;
  targetPrefix?: string | undefined;
}

export interface BucketLogging extends LogTarget {
  /** Who beside the owner may read or change the logs. */
  targetGrants: {
    grantee: {
      type?: string | undefined;
      id?: string | undefined;
      uri?: string | undefined;
      displayName?: string | undefined;
    };
    permission?: string | undefined;
  }[];
}

/** Whether S3 may write logs into a bucket, and what it takes. */
export interface LogDeliveryPlan {
  targetBucket: string;
  targetPrefix: string;
  accountId: string;
  /** What the target's policy needs. */
  statement: object;
  status: 'acl-delivery' | 'policy-unreadable' | 'already-granted' | 'needs-grant';
  /** For the user. */
  explanation: string;
}

export const loggingRequests = {
  /** `null` when logging is off. */
  getBucketLogging: request<{ bucketName: string }, Answer<{ logging: BucketLogging | null }>>(
    'getBucketLogging',
    'reads',
  ),
  getLoggingDeliveryPermissionPlan: request<
    { bucketName: string } & LogTarget,
    Answer<{ plan: LogDeliveryPlan }>
  >('getLoggingDeliveryPermissionPlan', 'reads'),
  /** Without `logging`, the bucket's logging is switched off. */
  putBucketLogging: request<
    {
      bucketName: string;
      logging?: LogTarget | null | undefined;
      /** Lets S3 write into the target first, if it may not yet. */
      grantDeliveryPermission?: boolean | undefined;
      confirmDeliveryPermission?: boolean | undefined;
    },
    | { success: true; deliveryPermission?: 'granted' | 'already-granted' | undefined }
    /** With the plan when the target's policy was left alone. */
    | (CodedFailure & { plan?: LogDeliveryPlan | undefined })
  >('putBucketLogging', 'changes'),
};
