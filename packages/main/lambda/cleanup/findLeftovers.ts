/*
 * Looks for what remains around a function and describes it for the user, without deleting
 * anything. `findOwnRole` reads the role from the function itself, so it has to run before the
 * function is removed. `findLeftovers` can run afterwards, as it works from the names of the
 * deploy and is handed the role that was kept. Its checks run side by side, and their lists are
 * joined into one.
 */
import type { GetFunctionCommandOutput, Lambda } from '@aws-sdk/client-lambda';
import type { CleanupAsked } from '@corvane/bridge/lambda/cleanup.ts';
import { redeployRoleMode } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import { readNotifications } from '../../bucket-settings/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DeployNames } from '../deploy/deployNames.ts';
import { ifThere } from '../deploy/ifThere.ts';
import type { HeldAws } from '../holdAws.ts';

interface Leftover {
  type: 'role' | 'rule' | 'queue' | 'notification';
  identifier: string;
  /** What the user can do about it. */
  cleanup: string;
}

/** The role that Corvane has made for a function. It tells only while the function is there. */
export async function findOwnRole(lambda: Lambda, functionName: string): Promise<string | undefined> {
  // A failure of whatever kind becomes an empty answer, which leaves `roleArn` undefined and so
  // reports no role.
  const { Configuration, Tags: tags } = await lambda
    .getFunction({ FunctionName: functionName })
    .catch((): Partial<GetFunctionCommandOutput> => ({}));
  const roleArn = Configuration?.Role;
  return redeployRoleMode({ functionName, roleArn, tags }) === 'create' ? roleArn : undefined;
}

/**
 * Finds what of a deploy through EventBridge or a queue is still there without its function: a queue that the bucket goes on
 * filling costs money.
 */
export async function findLeftovers(
  aws: HeldAws,
  { bucketName }: CleanupAsked,
  { rule, bufferQueue, deadLetterQueue }: DeployNames,
  keptRole: string | undefined,
): Promise<Leftover[]> {
  const isUnneeded = 'Of no use without the function: delete in AWS unless something else needs it.';
  // Gives a list of one or none, so that the results can simply be flattened. A check that fails
  // is reported as a leftover too, with the advice to look: not knowing must not read as gone.
  const look = async (
    leftover: Omit<Leftover, 'cleanup'>,
    isThere: () => Promise<unknown>,
    cleanup = isUnneeded,
  ): Promise<Leftover[]> => {
    try {
      return (await isThere()) ? [{ ...leftover, cleanup }] : [];
    } catch (error) {
      return [{ ...leftover, cleanup: `Look in AWS whether it still exists: ${messageOf(error)}` }];
    }
  };
  // The clients are taken outside `look`, so a failure here ends the whole search instead of
  // becoming an entry.
  const [eventBridge, sqs] = await Promise.all([aws.eventBridge(), aws.sqs()]);
  // Returns a function, so that the request starts inside the `try` of `look`.
  const hasQueue = (QueueName: string) => () => ifThere(sqs.getQueueUrl({ QueueName }));
  const isFilled = async () => {
    const { QueueConfigurations = [] } = await readNotifications(aws.s3(), bucketName);
    // The queue's ARN is compared, not the notification's id, so a notification that somebody else
    // set up for this queue is found as well.
    return QueueConfigurations.some(({ QueueArn }) => QueueArn === bufferQueue.arn);
  };
  const found = await Promise.all([
    look({ type: 'rule', identifier: rule.arn }, () =>
      ifThere(eventBridge.describeRule({ Name: rule.name })),
    ),
    look(
      { type: 'notification', identifier: `s3://${bucketName} → ${bufferQueue.arn}` },
      isFilled,
      "The bucket still fills the function's queue. Remove this notification in the bucket's settings.",
    ),
    look({ type: 'queue', identifier: bufferQueue.arn }, hasQueue(bufferQueue.name)),
    look({ type: 'queue', identifier: deadLetterQueue.arn }, hasQueue(deadLetterQueue.name)),
  ]);
  // The kept role is listed without asking AWS again, and comes first.
  const roles: Leftover[] = keptRole ? [{ type: 'role', identifier: keptRole, cleanup: isUnneeded }] : [];
  return [...roles, ...found.flat()];
}
