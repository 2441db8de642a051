/*
 * Connects the window's requests about a bucket's log to the code that reads, plans and changes
 * it. A change goes one of two ways: a plain save, or, when the window also asks for the delivery
 * permission, a save by saveWithPermission that may first extend the policy of the target. The
 * plan and that second way both start from holdDelivery, so what the window shows and what is then
 * done rest on the same checks and account lookup.
 */
import { type LogTarget, loggingRequests } from '@corvane/bridge/bucket-settings/logging.ts';
import type { RequestRegistry } from '@corvane/shell';
import { findCallerAccount, holdClient } from '../../connections/index.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireBucketName, requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';
import { changeTarget, describeLogging, readLogging, writeLogging } from './bucketLogging.ts';
import { type Delivery, planLoggingDeliveryPermission } from './deliveryPermission.ts';
import { requireLogDelivery, requireLogTarget } from './requireLogTarget.ts';
import { saveWithPermission } from './saveWithPermission.ts';

/** Answers the window's requests for the log of all requests to a bucket, and for the right of S3 to write it. */
export function registerLogging(requests: RequestRegistry, services: BucketSettingsServices): void {
  const { clients } = services;

  // Gives the client, the account and both buckets as one value for planning and granting. A
  // missing prefix becomes '' here, so later steps get a string.
  const holdDelivery = async (
    sourceBucket: string,
    { targetBucket, targetPrefix = '' }: LogTarget,
  ): Promise<Delivery> => {
    // Refuses a target that no policy statement can cover before the account is looked up.
    requireLogDelivery(sourceBucket, { targetBucket, targetPrefix });
    const client = holdAwsClient(services, 'Permissions for log delivery');
    // At once: AWS must not get the keys of who signs in next, maybe at a compatible server.
    const accountId = await findCallerAccount(services);
    return { client, accountId, sourceBucket, targetBucket, targetPrefix };
  };

  const handlers = logged<typeof loggingRequests>({
    getBucketLogging: ({ bucketName }) =>
      answerCoded('Failed to get logging config', async () => {
        requireBucketName(bucketName);
        return { logging: describeLogging(await readLogging(holdClient(services)(), bucketName)) };
      }),

    getLoggingDeliveryPermissionPlan: ({ bucketName, ...target }) =>
      answerCoded('Failed to check log delivery permissions', async () => {
        // The grant that comes with the plan is not passed on: saveWithPermission plans again
        // before it applies one.
        const { plan } = await planLoggingDeliveryPermission(clients, await holdDelivery(bucketName, target));
        return { plan };
      }),

    async putBucketLogging({ bucketName, logging, grantDeliveryPermission, confirmDeliveryPermission }) {
      try {
        // The window may send null to switch logging off; from here on only undefined stands for
        // that.
        const target = logging ?? undefined;
        // On the plain way nothing else refuses the same bucket. On the other, requireLogDelivery
        // would too, but with ValidationError instead of this code.
        requireInput(
          target === undefined || target.targetBucket !== bucketName,
          'Warning: Setting the logging target to the same bucket will create an infinite logging loop, causing exponential growth of log files. Please use a different target bucket.',
          'SameBucketLogging',
        );
        // Only a strict true leads here. Any other value, or no target, takes the plain way, which
        // plans and grants nothing.
        if (target !== undefined && grantDeliveryPermission === true) {
          requireConfirmation(
            confirmDeliveryPermission,
            'Review and confirm the target bucket policy change first',
          );
          const delivery = await holdDelivery(bucketName, target);
          // The permission stands in the target's policy, where those for other logs may be added too.
          return await inTurn('policy', { bucketName: target.targetBucket }, () =>
            saveWithPermission(clients, delivery),
          );
        }
        // Without a target there is just the source to check; requireLogTarget checks that name
        // along with the target.
        if (target === undefined) requireBucketName(bucketName);
        else requireLogTarget(bucketName, target);
        const client = holdClient(services);
        // Read first, because changeTarget works from the setting that stands.
        const before = await readLogging(client(), bucketName);
        await writeLogging(client, bucketName, target && changeTarget(before, target));
        return { success: true };
      } catch (error) {
        // The return await above matters: with a plain return, a failing saveWithPermission would
        // pass this catch by and reject.
        return failureOf(error, 'Failed to set logging config');
      }
    },
  });
  registerHandlers(requests, loggingRequests)(handlers);
}
