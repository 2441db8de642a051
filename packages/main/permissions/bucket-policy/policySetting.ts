import {
  DeleteBucketPolicyCommand,
  GetBucketPolicyCommand,
  PutBucketPolicyCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { isSamePolicy } from '../../s3/settings/isSamePolicy.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import type { WholeSetting } from '../../s3/settings/replaceSeen.ts';

/** The text of a bucket's policy, or `null`. `client` comes from `holdClient`. */
export function policySetting(client: () => S3Client, bucketName: string): WholeSetting<string | null> {
  const bucket = { Bucket: bucketName };
  const get = async () => {
    const { Policy } = await client().send(new GetBucketPolicyCommand(bucket));
    // To the client anything that comes is the policy.
    return /^\s*\{.*"Statement"/is.test(Policy ?? '') ? Policy : undefined;
  };
  return {
    client,
    bucketName,
    // The permission to write logs is added to it under the same name.
    name: 'policy',
    read: async () =>
      (await readSetting({ name: 'the bucket policy', missing: 'NoSuchBucketPolicy', get })) ?? null,
    write: (Policy) =>
      Policy === null
        ? new DeleteBucketPolicyCommand(bucket)
        : new PutBucketPolicyCommand({ ...bucket, Policy }),
    isSame: isSamePolicy,
  };
}
