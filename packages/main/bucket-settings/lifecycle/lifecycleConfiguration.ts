import {
  DeleteBucketLifecycleCommand,
  GetBucketLifecycleConfigurationCommand,
  type LifecycleRule,
  PutBucketLifecycleConfigurationCommand,
  type S3Client,
  type TransitionDefaultMinimumObjectSize,
} from '@aws-sdk/client-s3';
import { hasNoContent } from '../../awsErrors.ts';
import { readSetting } from '../../readSetting.ts';
import { replaceSetting } from '../replaceSetting.ts';
import { haveSameRules } from './haveSameRules.ts';
import { toSoundRule } from './ruleScope.ts';

/** A bucket, and whose client asks for its rules. */
export interface LifecycleBucket {
  /** From `holdClient`. */
  client: () => S3Client;
  bucketName: string;
}

/** All that S3 replaces together. */
export interface LifecycleConfiguration {
  rules: LifecycleRule[];
  /** From which size on objects are moved, where a rule does not say it. */
  smallestObjects?: TransitionDefaultMinimumObjectSize | undefined;
}

/** Nothing when the bucket has none. */
export async function readLifecycle({
  client,
  bucketName,
}: LifecycleBucket): Promise<LifecycleConfiguration | undefined> {
  return await readSetting({
    name: 'lifecycle rules',
    missing: 'NoSuchLifecycleConfiguration',
    get: async () => {
      const reply = await client().send(new GetBucketLifecycleConfigurationCommand({ Bucket: bucketName }));
      if (hasNoContent(reply)) return null;
      // No server keeps an empty list.
      return reply.Rules && { rules: reply.Rules, smallestObjects: reply.TransitionDefaultMinimumObjectSize };
    },
  });
}

/** Replaces all that a bucket has, or removes it. `look` can refuse to do so once more after a try whose answer is lost. */
export async function writeLifecycle(
  bucket: LifecycleBucket,
  wanted: LifecycleConfiguration | undefined,
  look: () => Promise<unknown> = async () => undefined,
): Promise<void> {
  const { client, bucketName } = bucket;
  const write = wanted
    ? new PutBucketLifecycleConfigurationCommand({
        Bucket: bucketName,
        TransitionDefaultMinimumObjectSize: wanted.smallestObjects,
        LifecycleConfiguration: { Rules: wanted.rules.map(toSoundRule) },
      })
    : new DeleteBucketLifecycleCommand({ Bucket: bucketName });
  await replaceSetting(client, write, { look, isMade: () => hasLifecycle(bucket, wanted) });
}

/** Whether these are the rules of the bucket. */
export async function hasLifecycle(
  bucket: LifecycleBucket,
  wanted: LifecycleConfiguration | undefined,
): Promise<boolean> {
  const found = await readLifecycle(bucket);
  return haveSameRules(found?.rules ?? [], wanted?.rules ?? []);
}
