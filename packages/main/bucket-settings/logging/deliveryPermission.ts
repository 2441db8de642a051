import { isDeepStrictEqual } from 'node:util';
import type { LogDeliveryPlan } from '@corvane/bridge/bucket-settings/logging.ts';
import type { S3ClientManager } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { partitionOfBucket } from '../../s3/bucketArn.ts';
import {
  type BucketPolicy,
  buildLoggingDeliveryStatement,
  comparable,
  type DeliveryStatement,
  grantsLogDelivery,
  mergeLoggingDeliveryStatement,
  statementsOf,
} from './deliveryStatement.ts';
import { readTargetPolicy, replaceTargetPolicy, type TargetBucket, usesAclDelivery } from './targetPolicy.ts';

/** The logs of which bucket are to go where. */
export interface Delivery extends TargetBucket {
  sourceBucket: string;
  targetPrefix: string;
}

interface DeliveryPlan {
  plan: LogDeliveryPlan;
  /** What has to be added to which policy, when the permission is missing. */
  grant?: { policy: BucketPolicy | null; statement: DeliveryStatement };
}

/** Finds out whether S3 may write these logs, and what it takes. It only reads, the policy last. */
export async function planLoggingDeliveryPermission(
  clients: S3ClientManager,
  delivery: Delivery,
): Promise<DeliveryPlan> {
  const { targetBucket, targetPrefix, accountId } = delivery;
  const isByAcl = await usesAclDelivery(delivery);
  // S3 has told by now where the target is, and both buckets are in one Region.
  const partition = partitionOfBucket(clients, targetBucket);
  const statement = buildLoggingDeliveryStatement({ ...delivery, partition });
  const planAs = (status: LogDeliveryPlan['status'], explanation: string) => ({
    plan: { targetBucket, targetPrefix, accountId, statement, status, explanation },
  });
  if (isByAcl)
    return planAs(
      'acl-delivery',
      `${targetBucket} grants the S3 Log Delivery group write access through its ACL, so logs are delivered with ACL-based permissions. Corvane leaves the bucket policy unchanged; to move to policy-based delivery, remove the ACL grant and add the policy statement yourself.`,
    );

  let policy: BucketPolicy | null;
  try {
    policy = await readTargetPolicy(delivery);
  } catch (error) {
    return planAs(
      'policy-unreadable',
      `Corvane could not read the bucket policy of ${targetBucket} (${messageOf(error)}), so it will not write one that might replace existing statements. Add the statement below to the target bucket policy yourself.`,
    );
  }
  if (statementsOf(policy).some((other) => grantsLogDelivery(other, statement)))
    return planAs(
      'already-granted',
      `The bucket policy of ${targetBucket} already allows the S3 logging service to write these logs. No change is needed.`,
    );
  const rest = policy ? '; its existing statements stay unchanged' : ' (it has no policy yet)';
  const explanation = `Corvane will add one statement to the bucket policy of ${targetBucket}${rest}.`;
  return { ...planAs('needs-grant', explanation), grant: { policy, statement } };
}

/** Adds what is missing, and answers with the statement as it was written. */
export async function applyLoggingDeliveryPermission(
  target: TargetBucket,
  { policy, statement }: NonNullable<DeliveryPlan['grant']>,
): Promise<DeliveryStatement> {
  const { policy: after, added } = mergeLoggingDeliveryStatement(policy, statement);
  await replaceTargetPolicy(target, { before: policy, after }, (now) =>
    statementsOf(now).some(isSame(added)),
  );
  return added;
}

/** Takes a statement that was added out of the policy again, as that is now. One that others have changed stays. */
export async function revertLoggingDeliveryPermission(
  target: TargetBucket,
  added: DeliveryStatement,
): Promise<void> {
  const policy = await readTargetPolicy(target);
  const statements = statementsOf(policy);
  const left = statements.filter((other) => !isSame(added)(other));
  if (left.length < statements.length) {
    // S3 knows no policy without a statement.
    const after = left.length ? { ...policy, Statement: left } : null;
    const isGone = (now: BucketPolicy | null) => !statementsOf(now).some(isSame(added));
    await replaceTargetPolicy(target, { before: policy, after }, isGone);
  } else if (left.some((other) => isRecord(other) && other.Sid === added.Sid)) {
    throw new Error(
      'the statement in the policy no longer matches the one Corvane added, so it was left in place',
    );
  }
}

const isSame = (statement: DeliveryStatement) => (other: unknown) =>
  isDeepStrictEqual(comparable(other), comparable(statement));
