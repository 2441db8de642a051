import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { triggerResourceName } from '@corvane/bridge/lambda/triggerResourceName.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { partitionOf } from '../../s3/partitionOf.ts';

export interface NamedResource {
  name: string;
  arn: string;
}

/** The names that a deploy gives, and the ARNs that follow from them. */
export interface DeployNames {
  accountId: string;
  partition: string;
  functionArn: string;
  /** What the trigger starts: the function, or its alias. */
  targetArn: string;
  bucketArn: string;
  /** Of the role, unless the user has chosen one. */
  role: NamedResource;
  rule: NamedResource;
  bufferQueue: NamedResource;
  deadLetterQueue: NamedResource;
  /** Of the bucket's notification, which only "s3" and "sqs" have. */
  notificationId: string;
}

export const targetId = 'corvane-lambda';

export function deployNames(params: DeployParams, accountId: string): DeployNames {
  const { functionName, region, bucketName, triggerMode = 's3' } = params;
  const partition = partitionOf(region);
  const arnOf = (service: string, rest: string) =>
    `arn:${partition}:${service}:${region}:${accountId}:${rest}`;
  const functionArn = arnOf('lambda', `function:${functionName}`);
  const alias = params.publishVersion && params.aliasName;
  const roleName = (params.roleName || `OndrithCorvane-Lambda-${functionName}`).slice(0, 64);
  const ruleName = triggerResourceName(functionName, 's3', 64);
  const queue = (suffix: string) => {
    const name = triggerResourceName(functionName, suffix, 80);
    return { name, arn: arnOf('sqs', name) };
  };
  return {
    accountId,
    partition,
    functionArn,
    targetArn: alias ? `${functionArn}:${alias}` : functionArn,
    bucketArn: toBucketArn(bucketName, partition),
    role: { name: roleName, arn: `arn:${partition}:iam::${accountId}:role/${roleName}` },
    rule: { name: ruleName, arn: arnOf('events', `rule/${ruleName}`) },
    bufferQueue: queue('s3-events'),
    deadLetterQueue: queue('s3-dlq'),
    notificationId: `corvane-${functionName}-${triggerMode}`,
  };
}

/** Whether an ARN is the function's, or that of a version or an alias of it. */
export function isOfFunction(
  arn: string | undefined,
  { functionArn }: Pick<DeployNames, 'functionArn'>,
): boolean {
  return arn === functionArn || !!arn?.startsWith(`${functionArn}:`);
}

/** The queue to which the user wants what has failed, where it is one. */
export function failureQueueOf({ failureDestinationArn }: DeployParams): string | undefined {
  return failureDestinationArn?.includes(':sqs:') ? failureDestinationArn : undefined;
}
