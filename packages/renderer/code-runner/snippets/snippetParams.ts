import { partition } from '@aws-sdk/core/client';

/** What a program is about. */
export interface SnippetParams {
  bucketName?: string | undefined;
  objectKey?: string | undefined;
  /** The object that S3 Select asks. */
  key?: string | undefined;
  prefix?: string | undefined;
  region?: string | undefined;
  sourceBucket?: string | undefined;
  sourceKey?: string | undefined;
  destBucket?: string | undefined;
  destKey?: string | undefined;
}

export const defaultRegion = 'us-east-1';

/** The bucket as policies name it. */
export function bucketArn({ bucketName, region = defaultRegion }: SnippetParams): string {
  return `arn:${partition(region).name}:s3:::${bucketName}`;
}
