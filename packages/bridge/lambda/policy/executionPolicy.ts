import type { AccessLevel, DeployParams } from '../deployParams.ts';
import { triggerResourceName } from '../triggerResourceName.ts';
import {
  inferActionsFromCode,
  normalizeIamActions,
  recommendedAccessLevel,
  S3_BUCKET_ACTIONS,
  S3_READ_OBJECT_ACTIONS,
  S3_WRITE_OBJECT_ACTIONS,
} from './actions.ts';

/** What a role lets its function do, in the order in which it is written. */
export interface ExecutionPolicy {
  Version: '2012-10-17';
  Statement: { Sid: string; Effect: 'Allow'; Action: string[]; Resource: string }[];
}

interface ExecutionPolicyInput {
  bucketName: string;
  /** As the Region's ARNs name it. */
  partition?: string | undefined;
  accessLevel: AccessLevel;
  extraActions?: readonly string[] | undefined;
  /** The queue that hands the function its events. */
  sourceQueueArn?: string | undefined;
  /** The queue or topic that gets the events on which the function has failed. */
  failureDestinationArn?: string | undefined;
  vpcEnabled?: boolean | undefined;
}

/** The rights that a function's own role gets. Throws for extra actions that no such role may have. */
export function buildExecutionPolicy({
  bucketName,
  partition = 'aws',
  accessLevel,
  extraActions,
  sourceQueueArn,
  failureDestinationArn,
  vpcEnabled,
}: ExecutionPolicyInput): ExecutionPolicy {
  const extras = normalizeIamActions(extraActions);
  const bucketActions = extras.filter(isBucketAction);
  const objectActions = extras.filter((action) => action.startsWith('s3:') && !isBucketAction(action));
  const otherActions = extras.filter((action) => !action.startsWith('s3:'));
  const bucketArn = `arn:${partition}:s3:::${bucketName}`;

  const Statement: ExecutionPolicy['Statement'] = [];
  const allow = (Sid: string, Action: readonly string[], Resource: string) =>
    Statement.push({ Sid, Effect: 'Allow', Action: [...new Set(Action)], Resource });

  const granted = accessLevel === 'read-write' ? S3_WRITE_OBJECT_ACTIONS : [];
  allow('S3ObjectAccess', [...S3_READ_OBJECT_ACTIONS, ...granted, ...objectActions].sort(), `${bucketArn}/*`);
  allow('S3BucketAccess', [...S3_BUCKET_ACTIONS, ...bucketActions], bucketArn);
  if (otherActions.length > 0) allow('AdditionalAccess', otherActions, '*');
  if (sourceQueueArn) allow('ConsumeTriggerQueue', queueActions, sourceQueueArn);
  if (failureDestinationArn) {
    const isQueue = failureDestinationArn.includes(':sqs:');
    allow('FailureDestination', [isQueue ? 'sqs:SendMessage' : 'sns:Publish'], failureDestinationArn);
  }
  if (vpcEnabled) allow('VpcNetworkInterfaces', networkActions, '*');
  return { Version: '2012-10-17', Statement };
}

/**
 * Granted on objects, these would do nothing. One with a "*" stays with the objects: granted on the bucket, `s3:*` could delete it.
 */
function isBucketAction(action: string): boolean {
  return bucketActionPattern.test(action) && !action.includes('*');
}

const bucketActionPattern =
  /^s3:([a-z]+Bucket(?!s$)|(Get|Put)(Accelerate|Analytics|Encryption|IntelligentTiering|Inventory|Lifecycle|Metrics|Replication)Configuration$)/i;

const queueActions = [
  'sqs:ChangeMessageVisibility',
  'sqs:DeleteMessage',
  'sqs:GetQueueAttributes',
  'sqs:ReceiveMessage',
];
const networkActions = [
  'ec2:AssignPrivateIpAddresses',
  'ec2:CreateNetworkInterface',
  'ec2:DeleteNetworkInterface',
  'ec2:DescribeNetworkInterfaces',
  'ec2:UnassignPrivateIpAddresses',
];

/** What of a deployment decides about the rights of its function. */
type PermissionParams = Pick<
  DeployParams,
  | 'functionName'
  | 'region'
  | 'bucketName'
  | 'code'
  | 'accessLevel'
  | 'extraActions'
  | 'triggerMode'
  | 'failureDestinationArn'
  | 'vpc'
>;

/** What a function's role allows, and why. */
export interface DeploymentPermissions {
  accessLevel: AccessLevel;
  /** What the handler's own calls need. */
  inferredActions: string[];
  /** Those, and what the user has asked for. */
  extraActions: string[];
  policy: ExecutionPolicy;
}

/** The rights of the function that a deployment makes in an account. Throws as `buildExecutionPolicy` does. */
export function deploymentPermissions(
  params: PermissionParams,
  { accountId, partition }: { accountId: string; partition: string },
): DeploymentPermissions {
  const { functionName, region, bucketName, code = '', triggerMode } = params;
  const inferredActions = inferActionsFromCode(code);
  const extraActions = normalizeIamActions([...(params.extraActions ?? []), ...inferredActions]);
  const accessLevel = params.accessLevel ?? recommendedAccessLevel(code, extraActions);
  const queueName = triggerResourceName(functionName, 's3-events', 80);
  // Behind a queue, what has failed goes to that queue's own dead letters.
  const way =
    triggerMode === 'sqs'
      ? { sourceQueueArn: `arn:${partition}:sqs:${region}:${accountId}:${queueName}` }
      : { failureDestinationArn: params.failureDestinationArn };
  const vpcEnabled = Boolean(params.vpc);
  const policy = buildExecutionPolicy({
    bucketName,
    partition,
    accessLevel,
    extraActions,
    vpcEnabled,
    ...way,
  });
  return { accessLevel, inferredActions, extraActions, policy };
}
