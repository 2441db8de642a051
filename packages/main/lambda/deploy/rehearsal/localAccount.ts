/*
 * Plays the part of AWS for a rehearsal by answering commands by name from a few variables.
 * Function, rule and bucket notifications are remembered, so that a rollback finds what the deploy
 * made, while the other answers are fixed. The state belongs to one call, so two rehearsals do not
 * see each other's resources. Absence is told by the error codes that services use, because
 * callers take those as "not there" and other errors as failures.
 */
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { parseExecutionRoleArn } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { codedError } from '../../../errors/codedError.ts';

/** What a service answers to a command, by its name and input. */
export type AnswerLocally = (operation: string, input: Record<string, unknown>) => object;

const otherAccount = '000000000000';
const trustPolicy = {
  Version: '2012-10-17',
  Statement: [{ Effect: 'Allow', Principal: { Service: 'lambda.amazonaws.com' }, Action: 'sts:AssumeRole' }],
};

/** An empty account in memory, which knows as much of AWS as a deploy and its rollback ask. */
export function localAccount(
  { functionName, region, existingRoleArn }: DeployParams,
  refusesDeletion: boolean,
): AnswerLocally {
  // An ARN that cannot be parsed counts as no chosen role, and the account number then falls back
  // to the one above.
  const parsed = existingRoleArn ? parseExecutionRoleArn(existingRoleArn) : undefined;
  const chosenRole = parsed?.ok ? parsed.role : undefined;
  const accountId = chosenRole?.accountId ?? otherAccount;
  const FunctionArn = `arn:aws:lambda:${region}:${accountId}:function:${functionName}`;
  let hasFunction = false;
  let hasRule = false;
  let notifications: NotificationConfiguration = {};

  const answers: Record<string, (input: Record<string, unknown>) => object> = {
    GetCallerIdentity: () => ({ Account: accountId, Arn: 'local-rehearsal' }),
    GetRole({ RoleName }) {
      // Just the chosen role exists. A lookup of another name finds nothing.
      if (!chosenRole || RoleName !== chosenRole.roleName) {
        throw codedError('NoSuchEntityException', 'No local role');
      }
      // IAM hands out trust policies URL-encoded, so a caller that decodes them gets valid JSON
      // here, too.
      const AssumeRolePolicyDocument = encodeURIComponent(JSON.stringify(trustPolicy));
      return { Role: { Arn: chosenRole.arn, RoleName, AssumeRolePolicyDocument } };
    },
    CreateRole: ({ RoleName }) => ({ Role: { Arn: `arn:aws:iam::${otherAccount}:role/${RoleName}` } }),
    GetFunction() {
      if (!hasFunction) throw codedError('ResourceNotFoundException', 'Local function not found');
      // Active and Successful mean that the function is ready, so waiting for it ends at the first
      // look.
      return { Configuration: { State: 'Active', LastUpdateStatus: 'Successful', FunctionArn } };
    },
    CreateFunction() {
      hasFunction = true;
      return { FunctionArn };
    },
    DeleteFunction({ Qualifier }) {
      // A qualifier names a single version, so the function itself stays and the simulated refusal
      // does not apply.
      if (Qualifier) return {};
      if (refusesDeletion) throw new Error('Local rehearsal: cleanup deletion denied');
      hasFunction = false;
      return {};
    },
    GetBucketNotificationConfiguration: () => notifications,
    PutBucketNotificationConfiguration({ NotificationConfiguration }) {
      // Kept as it was sent, so that a later read returns it and putting back the earlier
      // configuration undoes the change.
      notifications = NotificationConfiguration as typeof notifications;
      return {};
    },
    GetParameter() {
      // Carries no code for absence, so it counts as a failed lookup.
      throw new Error('Use local package without layers');
    },
    DescribeRule() {
      if (!hasRule) throw codedError('ResourceNotFoundException', 'No local rule');
      return {};
    },
    PutRule() {
      hasRule = true;
      return { RuleArn: `arn:aws:events:us-east-1:${otherAccount}:rule/local-rehearsal` };
    },
    PutTargets: () => ({ FailedEntryCount: 0 }),
    GetQueueUrl() {
      throw codedError('QueueDoesNotExist', 'No local queue');
    },
    CreateQueue: ({ QueueName }) => ({ QueueUrl: `https://sqs.invalid/${QueueName}` }),
    CreateEventSourceMapping: () => ({ UUID: 'local-mapping' }),
    PublishVersion: ({ Description }) => ({ Version: '1', Description }),
    GetAlias() {
      throw codedError('ResourceNotFoundException', 'No local alias');
    },
    CreateAlias: ({ Name }) => ({ AliasArn: `${FunctionArn}:${Name}` }),
  };
  // Commands without an entry succeed with an empty reply. Those that throw do so at once, and the
  // client's middleware turns that into a rejected promise.
  return (operation, input) => answers[operation]?.(input) ?? {};
}
