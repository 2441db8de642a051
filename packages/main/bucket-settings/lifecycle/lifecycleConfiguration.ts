import {
  DeleteBucketLifecycleCommand,
  GetBucketLifecycleConfigurationCommand,
  type LifecycleRule,
  PutBucketLifecycleConfigurationCommand,
  type S3Client,
  type TransitionDefaultMinimumObjectSize,
} from '@aws-sdk/client-s3';
import { hasNoContent } from '../../errors/awsErrors.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import { findUnknownPart } from './findUnknownPart.ts';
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
  /** The name of something in the rules as they were read that is not in `rules`. */
  unknownPart?: string | undefined;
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
      let unknownPart: string | undefined;
      const get = new GetBucketLifecycleConfigurationCommand({ Bucket: bucketName });
      get.middlewareStack.use(
        findUnknownPart((name) => {
          unknownPart = name;
        }),
      );
      const reply = await client().send(get);
      if (hasNoContent(reply)) return null;
      // No server keeps an empty list.
      const { Rules: rules, TransitionDefaultMinimumObjectSize: smallestObjects } = reply;
      return rules && { rules, smallestObjects, unknownPart };
    },
  });
}

/** Replaces all that a bucket has, or removes it. `look` can refuse to do so once more after a try whose answer is lost. */
export async function writeLifecycle(
  bucket: LifecycleBucket,
  wanted: LifecycleConfiguration | undefined,
  look: () => Promise<unknown>,
): Promise<void> {
  const { client, bucketName } = bucket;
  const write = wanted
    ? new PutBucketLifecycleConfigurationCommand({
        Bucket: bucketName,
        TransitionDefaultMinimumObjectSize: wanted.smallestObjects,
        LifecycleConfiguration: { Rules: wanted.rules.map(toSoundRule) },
      })
    : new DeleteBucketLifecycleCommand({ Bucket: bucketName });
  await replaceSetting(client, write, {
    look,
    isMade: async () => haveSameRules((await readLifecycle(bucket))?.rules ?? [], wanted?.rules ?? []),
    told: 'lifecycle rules',
    otherwise:
      'The server did not keep the lifecycle rules as they were sent. It may not know all of their conditions, or somebody else has changed them meanwhile.',
  });
}
