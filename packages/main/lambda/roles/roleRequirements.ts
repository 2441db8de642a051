/*
 * Works out from the deployment parameters which permissions a role must hold, without asking AWS
 * or looking at the role. Access level, extra actions and policy come from deploymentPermissions,
 * and the code here sorts them into entries with actions, a resource and what happens without
 * them. Logs and S3 read are in every list; the others are added where the parameters call for
 * them. The order of the pushes is the order of the result.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { RoleRequirement } from '@corvane/bridge/lambda/executionRoles.ts';
import {
  S3_BUCKET_ACTIONS,
  S3_READ_OBJECT_ACTIONS,
  S3_WRITE_OBJECT_ACTIONS,
} from '@corvane/bridge/lambda/policy/actions.ts';
import { deploymentPermissions } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import { triggerResourceName } from '@corvane/bridge/lambda/triggerResourceName.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { partitionOf } from '../../s3/partitionOf.ts';

/** What a function needs of a role that the user has chosen for it, in the order in which it is shown. */
export function executionRoleRequirements(params: DeployParams, accountId: string): RoleRequirement[] {
  const { functionName, region, bucketName, prefix = '', triggerMode = 's3', failureDestinationArn } = params;
  const partition = partitionOf(region);
  // The access level is taken from here because params may leave it out.
  const { accessLevel, extraActions, policy } = deploymentPermissions(params, { accountId, partition });
  const bucketArn = toBucketArn(bucketName, partition);
  const logGroup = `/aws/lambda/${functionName}`;
  const requirements: RoleRequirement[] = [
    {
      id: 'logs',
      label: 'CloudWatch Logs basic execution (AWSLambdaBasicExecutionRole)',
      actions: ['logs:CreateLogGroup', 'logs:CreateLogStream', 'logs:PutLogEvents'],
      resource: `arn:${partition}:logs:${region}:${accountId}:log-group:${logGroup}:*`,
      target: logGroup,
      consequence: "the function's logs will not reach CloudWatch Logs until you add it",
    },
    {
      id: 's3-read',
      label: `S3 read on ${bucketName}${prefix && `/${prefix}`}`,
      actions: ['s3:GetObject'],
      resource: `${bucketArn}/${prefix}*`,
      target: bucketName,
      consequence: 'the function will fail to read objects until you add it',
    },
  ];

  // Actions on the bucket itself, not on its objects. Where no statement names exactly this ARN,
  // the list is empty.
  const onBucket = policy.Statement.find(({ Resource }) => Resource === bucketArn)?.Action ?? [];
  // What is in this list must not show up again as a write. Of the extras s3:PutObjectAcl and
  // s3:ListBucketVersions, the first stays among the writes, while the second is in the bucket's
  // statement and goes to an extra entry below.
  const granted = [...S3_READ_OBJECT_ACTIONS, ...onBucket];
  const writes = [
    ...(accessLevel === 'read-write' ? S3_WRITE_OBJECT_ACTIONS : []),
    ...extraActions.filter((action) => action.startsWith('s3:') && !granted.includes(action)),
  ];
  // With read access, extra actions alone can bring this entry about, hence the two labels. An
  // extra action may also be one of the standard writes, so duplicates are dropped. Unlike
  // reading, this covers the whole bucket, whatever the prefix.
  if (writes.length > 0) {
    requirements.push({
      id: 's3-write',
      label:
        accessLevel === 'read-write'
          ? `S3 write on ${bucketName}`
          : `S3 object actions the handler uses on ${bucketName}`,
      actions: [...new Set(writes)].sort(),
      resource: `${bucketArn}/*`,
      target: bucketName,
      consequence: 'the function will fail to write or change objects until you add it',
    });
  }
  // Can add two entries with the id "extra", one for the bucket and one for other services, so the
  // ids are not unique in the result.
  const addExtra = (actions: string[], resource: string, target: string) => {
    if (actions.length === 0) return;
    const label = 'Additional actions the handler uses';
    const consequence = 'handler calls that need it will fail until you add it';
    requirements.push({ id: 'extra', label, actions, resource, target, consequence });
  };
  addExtra(
    onBucket.filter((action) => !S3_BUCKET_ACTIONS.includes(action)),
    bucketArn,
    bucketName,
  );
  // The parameters do not say which resources these actions touch, so the entry names them all.
  addExtra(
    extraActions.filter((action) => !action.startsWith('s3:')),
    '*',
    'the resources the handler uses',
  );

  if (triggerMode === 'sqs') {
    // For the function thumbs this is corvane-thumbs-s3-events.
    const queueName = triggerResourceName(functionName, 's3-events', 80);
    requirements.push({
      id: 'sqs',
      label: 'Read the SQS buffer queue',
      actions: [
        'sqs:ReceiveMessage',
        'sqs:DeleteMessage',
        'sqs:GetQueueAttributes',
        'sqs:ChangeMessageVisibility',
      ],
      resource: `arn:${partition}:sqs:${region}:${accountId}:${queueName}`,
      target: queueName,
      consequence:
        'Lambda cannot read the buffer queue, so the deploy fails when it maps the queue to the function',
    });
  } else if (failureDestinationArn) {
    // Reached only without the buffer queue. An ARN with ":sqs:" in it needs sqs:SendMessage, and
    // any other is taken for a topic. The target is the part after the last colon, such as
    // "failed".
    requirements.push({
      id: 'destination',
      label: 'Send failed events to the on-failure destination',
      actions: [failureDestinationArn.includes(':sqs:') ? 'sqs:SendMessage' : 'sns:Publish'],
      resource: failureDestinationArn,
      target: failureDestinationArn.split(':').at(-1)!,
      consequence: 'failed events will not reach the destination until you add it',
    });
  }
  if (params.vpc) {
    requirements.push({
      id: 'vpc',
      label: 'Manage VPC network interfaces',
      actions: ['ec2:CreateNetworkInterface', 'ec2:DescribeNetworkInterfaces', 'ec2:DeleteNetworkInterface'],
      resource: '*',
      target: 'the VPC',
      consequence: 'Lambda cannot attach the function to the VPC, so the deploy fails',
    });
  }
  if (params.enableXray) {
    requirements.push({
      id: 'xray',
      label: 'X-Ray active tracing (AWSXRayDaemonWriteAccess)',
      actions: ['xray:PutTraceSegments', 'xray:PutTelemetryRecords'],
      resource: '*',
      target: 'X-Ray',
      consequence: 'active tracing will not record traces until you add it',
    });
  }
  return requirements;
}
