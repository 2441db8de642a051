import type { loggingRequests } from '@corvane/bridge/bucket-settings/logging.ts';
import type { ReplyOf } from '@corvane/bridge/declare.ts';
import { type S3ClientManager, uninterrupted } from '../../connections/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';
import { changeTarget, isSameTarget, readLogging, writeLogging } from './bucketLogging.ts';
import {
  applyLoggingDeliveryPermission,
  type Delivery,
  planLoggingDeliveryPermission,
  revertLoggingDeliveryPermission,
} from './deliveryPermission.ts';

/** Switches logging on, and first lets S3 write into the target if it may not yet. */
export async function saveWithPermission(
  clients: S3ClientManager,
  delivery: Delivery,
): Promise<ReplyOf<typeof loggingRequests.putBucketLogging>> {
  const { sourceBucket, targetBucket } = delivery;
  const before = await readLogging(delivery.client(), sourceBucket);
  const { plan, grant } = await planLoggingDeliveryPermission(clients, delivery);

  // Also once somebody else signs in: what has been begun is ended with the same keys.
  const held = delivery.client();
  const target = { ...delivery, client: () => held };
  const save = () => writeLogging(target.client, sourceBucket, changeTarget(before, delivery));
  if (plan.status === 'already-granted') {
    await save();
    return { success: true, deliveryPermission: 'already-granted' };
  }
  if (!grant) return { ...refuse(plan.explanation, 'LOG_DELIVERY_PERMISSION_NOT_APPLIED'), plan };

  // Whoever signs out meanwhile leaves no permission behind without its use.
  await uninterrupted(async () => {
    const added = await applyLoggingDeliveryPermission(target, grant);
    try {
      await save();
    } catch (error) {
      try {
        // An answer that got lost, or somebody else, may have switched it on.
        if (!isSameTarget(await readLogging(held, sourceBucket), before))
          throw new Error('the bucket has another logging target by now, which may need it');
        await revertLoggingDeliveryPermission(target, added);
      } catch (reason) {
        throw codedError(
          extractAwsErrorCode(error),
          `${messageOf(error) || 'Failed to set logging config'}. The log delivery statement "${added.Sid}" added to ${targetBucket} could not be removed (${messageOf(reason) || 'unknown error'}); remove it from that bucket policy if you no longer need it.`,
        );
      }
      throw error;
    }
  });
  return { success: true, deliveryPermission: 'granted' };
}
