/*
 * Takes a function down in an order in which each step relies on the one before: its
 * notifications, the function, then its role. `CleanupSteps` gathers what succeeded, failed or was
 * kept, and every return hands out its result. When a step fails, what depends on it is recorded
 * as retained and the work ends there. What the role is and whether it may go is settled before
 * anything is deleted, because the function can be asked about it only while it exists.
 */
import type { LambdaFunctionConfiguration } from '@aws-sdk/client-s3';
import type { CleanupAsked, CleanupResult } from '@corvane/bridge/lambda/cleanup.ts';
import { readNotifications } from '../../bucket-settings/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { type DeployNames, deployNames, isOfFunction } from '../deploy/deployNames.ts';
import type { HeldAws } from '../holdAws.ts';
import { removeFunctionRoutes, triggerName } from '../triggers/removeTrigger.ts';
import { CleanupSteps } from './cleanupSteps.ts';
import { decideRole } from './decideRole.ts';
import { deleteOwnedRole } from './deleteOwnedRole.ts';
import { findLeftovers, findOwnRole } from './findLeftovers.ts';

/**
 * Removes a function: first what starts it, then itself, then its role. Nothing is left that points at something gone, and
 * nothing is touched that may be another function's.
 */
export async function cleanupLambdaWorkflow(aws: HeldAws, asked: CleanupAsked): Promise<CleanupResult> {
  const steps = new CleanupSteps();
  let names: DeployNames;
  try {
    // The account is part of the ARNs by which the function's own routes and role are recognised,
    // so without it nothing is touched.
    const { Account } = await (await aws.sts()).getCallerIdentity({});
    if (!Account) throw new Error('Cannot verify cleanup account');
    names = deployNames({ ...asked, runtime: '', handler: '', events: [] }, Account);
  } catch (error) {
    steps.errors.push(messageOf(error));
    return steps.result();
  }
  const { functionName, bucketName, roleName } = asked;
  const { functionArn, accountId, partition } = names;
  const [lambda, iam] = await Promise.all([aws.lambda(), aws.iam()]);
  const role = roleName && { name: roleName, arn: `arn:${partition}:iam::${accountId}:role/${roleName}` };
  // Records the role as kept after an earlier step has failed. Without a role in the request there
  // is nothing to record.
  const retainRole = (until: string, reason: string) => {
    if (!role) return;
    steps.retain(
      { type: 'role', identifier: role.arn, action: `Retain role until ${until} succeeds` },
      reason,
    );
  };
  // Without a requested role the function's own is only looked up, to be named among the
  // leftovers. This must come before the function is deleted.
  const keptRole = role ? undefined : await findOwnRole(lambda, functionName);
  // Holds the reason to keep the role. When a role was asked for and this is empty, the role may
  // be deleted.
  const retained = role && (await decideRole({ lambda, iam }, asked, role.name));

  const areRoutesGone = await steps.attempt(
    { type: 'notification', identifier: `s3://${bucketName}`, action: "Remove function's S3 notifications" },
    async () => {
      steps.removedTriggers = await removeRoutes(aws, asked, names);
    },
  );
  const theFunction = { type: 'function', identifier: functionArn };
  // Routes may still point at the function, so it is kept, and its role with it.
  if (!areRoutesGone) {
    steps.retain(
      { ...theFunction, action: 'Retain function until notification cleanup succeeds' },
      'Notification cleanup failed; function was retained',
    );
    retainRole('notification cleanup', 'Notification cleanup failed; role was retained');
    return steps.result();
  }
  // A function that is already gone counts as deleted, so a cleanup that got only halfway can be
  // repeated.
  const isFunctionGone = await steps.attempt(
    { ...theFunction, action: 'Delete Lambda function' },
    () => lambda.deleteFunction({ FunctionName: functionName }),
    { mayBeAbsent: true },
  );
  if (!isFunctionGone) {
    retainRole('function deletion', 'Function deletion failed; role and policies were retained');
    return steps.result();
  }

  if (role && retained) {
    const { reason, isUnconfirmed } = retained;
    const resource = { type: 'role', identifier: role.arn, action: 'Retain execution role' };
    // A role whose use could not be confirmed is left for the user to check. One that is known not
    // to be this function's is a completed step, and keeping it counts as a success.
    if (isUnconfirmed) {
      const verify = `Verify which role ${functionName} used before deleting ${role.arn} manually.`;
      steps.retain(resource, reason, verify);
    } else {
      steps.add(resource, 'completed', reason);
      steps.successes.push(`Retain role ${role.name} (${reason})`);
    }
  } else if (role) {
    await steps.attempt(
      { type: 'role', identifier: role.arn, action: 'Delete owned IAM role and policies' },
      () => deleteOwnedRole(iam, role.name, partition),
      { mayBeAbsent: true },
    );
  }
  // Looked for only after the function is gone. These are reported as pending and not deleted
  // here.
  for (const { cleanup, ...leftover } of await findLeftovers(aws, asked, names, keptRole))
    steps.add({ ...leftover, action: `Left in place: ${leftover.type}` }, 'pending', cleanup);
  return steps.result();
}

async function removeRoutes(
  aws: HeldAws,
  { bucketName, triggerId }: CleanupAsked,
  names: DeployNames,
): Promise<CleanupSteps['removedTriggers']> {
  const { LambdaFunctionConfigurations = [] } = await readNotifications(aws.s3(), bucketName);
  // The id only guards against a wrong request. It does not narrow the removal: with `a` asked
  // for, `b` goes too, and an id that is not found changes nothing.
  const named = triggerId && LambdaFunctionConfigurations.find(({ Id }) => Id === triggerId);
  if (named && !isOfFunction(named.LambdaFunctionArn, names)) {
    throw new Error('Requested notification belongs to another function; cleanup refused');
  }
  // Also matches routes to an alias, such as `resize:live` for `resize`.
  const isOwn = ({ LambdaFunctionArn }: LambdaFunctionConfiguration) =>
    isOfFunction(LambdaFunctionArn, names);
  const removedOrphanTriggerIds = await removeFunctionRoutes(aws, bucketName, isOwn);
  // The ids come from the configuration read above, since the routes are gone from the bucket by
  // now.
  return {
    removedTriggerIds: LambdaFunctionConfigurations.filter(isOwn).map(triggerName),
    removedOrphanTriggerIds,
  };
}
