import { isDeepStrictEqual } from 'node:util';
import {
  DeleteBucketPolicyCommand,
  GetBucketAclCommand,
  GetBucketPolicyCommand,
  PutBucketPolicyCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { logDeliveryGroup } from '@corvane/bridge/permissions/acl.ts';
import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { extractAwsErrorCode, hasCode, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { replaceSetting } from '../../s3/settings/replaceSetting.ts';
import type { BucketPolicy } from './deliveryStatement.ts';

/** The bucket that gets the logs, which must belong to the account. */
export interface TargetBucket {
  client: () => S3Client;
  targetBucket: string;
  accountId: string;
}

const addressOf = ({ targetBucket, accountId }: TargetBucket) => ({
  Bucket: targetBucket,
  ExpectedBucketOwner: accountId,
});

/** Whether the ACL lets S3 write logs. Where ACLs are off, or may not be read, the policy decides. */
export async function usesAclDelivery(target: TargetBucket): Promise<boolean> {
  try {
    const { Grants = [] } = await target.client().send(new GetBucketAclCommand(addressOf(target)));
    return Grants.some(
      ({ Grantee, Permission }) =>
        Grantee?.URI === logDeliveryGroup && (Permission === 'WRITE' || Permission === 'FULL_CONTROL'),
    );
  } catch (error) {
    if (isDefiniteRefusal(error)) return false;
    throw error;
  }
}

/** Nothing when there is none. Fails with the reason when it cannot be used. */
export async function readTargetPolicy(target: TargetBucket): Promise<BucketPolicy | null> {
  let text: string | undefined;
  try {
    text = (await target.client().send(new GetBucketPolicyCommand(addressOf(target)))).Policy;
  } catch (error) {
    if (hasCode(error, 'NoSuchBucketPolicy')) return null;
    const reason = messageOf(error) || 'the policy could not be read';
    throw new Error(`${extractAwsErrorCode(error)}: ${reason}`);
  }
  const policy = parse(text);
  if (!isRecord(policy)) throw new Error('The target bucket policy is not a JSON object.');
  return policy;
}

/** Of a bucket without a policy S3 says so: no text is no policy either. */
function parse(text = ''): unknown {
  try {
    return parseWholeJson(text);
  } catch {
    throw new Error('The target bucket policy could not be parsed.');
  }
}

/**
 * Puts another policy in place of the one that was read `before`, or none. S3 knows no condition for that, so read it right
 * before. What others write after a try whose answer is lost stays.
 */
export async function replaceTargetPolicy(
  target: TargetBucket,
  { before, after }: Record<'before' | 'after', BucketPolicy | null>,
  isMade: (policy: BucketPolicy | null) => boolean,
): Promise<void> {
  const address = addressOf(target);
  const write = after
    ? new PutBucketPolicyCommand({ ...address, Policy: JSON.stringify(after) })
    : new DeleteBucketPolicyCommand(address);
  await replaceSetting(target.client, write, {
    look: async () => {
      if (isDeepStrictEqual(await readTargetPolicy(target), before)) return;
      throw codedError('PolicyChanged', 'The target bucket policy has been changed meanwhile. Try again.');
    },
    isMade: async () => isMade(await readTargetPolicy(target)),
  });
}
