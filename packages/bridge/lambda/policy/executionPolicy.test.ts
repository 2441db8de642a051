/*
 * Checks the path from a handler's text and extra actions to the finished policy of its role. Most
 * policy tests go through `deploymentPermissions`, which infers actions first; one calls
 * `buildExecutionPolicy` directly to control the access level and extras. The last tests take the
 * two steps before that by themselves: checking typed actions and recognizing calls. All
 * deployments here start from the same small set of parameters and override what matters to them.
 */
import { expect, test } from 'vitest';
import type { DeployParams } from '../deployParams.ts';
import { inferActionsFromCode, normalizeIamActions } from './actions.ts';
import { buildExecutionPolicy, deploymentPermissions } from './executionPolicy.ts';

const account = { accountId: '123456789012', partition: 'aws' };
const params = { functionName: 'thumbs', region: 'eu-west-1', bucketName: 'photos' };
/**
 * The call matches `.put_object(`, which yields `s3:PutObject` and with it "read-write".
 */
const uploader = 's3.put_object(Bucket=bucket, Key=key)';

test('a handler that only reads may read objects and list the bucket, and nothing else', () => {
  // Compared as text below, so that the order of statements, keys and actions counts as well.
  const { accessLevel, policy } = deploymentPermissions({ ...params, code: 's3.get_object()' }, account);
  expect(accessLevel).toBe('read');
  expect(JSON.stringify(policy)).toBe(
    '{"Version":"2012-10-17","Statement":[' +
      '{"Sid":"S3ObjectAccess","Effect":"Allow","Action":["s3:GetObject","s3:GetObjectTagging","s3:GetObjectVersion"],"Resource":"arn:aws:s3:::photos/*"},' +
      '{"Sid":"S3BucketAccess","Effect":"Allow","Action":["s3:GetBucketLocation","s3:ListBucket"],"Resource":"arn:aws:s3:::photos"}]}',
  );
});

test('one that writes may do all that writing takes', () => {
  const { accessLevel, inferredActions, policy } = deploymentPermissions(
    { ...params, code: uploader },
    account,
  );
  expect({ accessLevel, inferredActions }).toEqual({
    accessLevel: 'read-write',
    inferredActions: ['s3:PutObject'],
  });
  // The inferred `s3:PutObject` is also among the write actions, yet it appears once.
  expect(policy.Statement[0]!.Action).toEqual([
    's3:AbortMultipartUpload',
    's3:DeleteObject',
    's3:DeleteObjectVersion',
    's3:GetObject',
    's3:GetObjectTagging',
    's3:GetObjectVersion',
    's3:PutObject',
    's3:PutObjectTagging',
  ]);
});

test('extra actions are granted on what they work on', () => {
  // The spaces are trimmed, and `s3:ListBucket` repeats an action that the bucket statement has
  // anyway.
  const extraActions = [
    's3:ListBucket',
    ' s3:ListBucketVersions ',
    's3:GetLifecycleConfiguration',
    's3:PutObjectAcl',
    's3:*',
    'sqs:SendMessage',
    's3tables:PutTableData',
  ];
  const { Statement } = buildExecutionPolicy({ bucketName: 'photos', accessLevel: 'read', extraActions });
  // `s3:*` stays with the objects. Object actions are sorted together, whereas the bucket's two
  // fixed actions come first and the sorted extras follow. What does not begin with "s3:" gets the
  // resource "*".
  expect(Statement.map(({ Action, Resource }) => [Resource, Action])).toEqual([
    [
      'arn:aws:s3:::photos/*',
      ['s3:*', 's3:GetObject', 's3:GetObjectTagging', 's3:GetObjectVersion', 's3:PutObjectAcl'],
    ],
    [
      'arn:aws:s3:::photos',
      ['s3:GetBucketLocation', 's3:ListBucket', 's3:GetLifecycleConfiguration', 's3:ListBucketVersions'],
    ],
    ['*', ['s3tables:PutTableData', 'sqs:SendMessage']],
  ]);
});

test('each way of the events has its own rights', () => {
  // Without code there are no inferred actions and so no `AdditionalAccess`; after the two S3
  // statements, only those of the event path and the network remain. The first action is enough to
  // tell them apart.
  const lastOf = (more: Partial<DeployParams>, place = account) =>
    deploymentPermissions({ ...params, ...more }, place)
      .policy.Statement.slice(2)
      .map(({ Sid, Action, Resource }) => [Sid, Action[0], Resource]);
  const topic = 'arn:aws:sns:eu-west-1:123456789012:failed';
  const queue = 'arn:aws:sqs:eu-west-1:123456789012:failed';
  // An empty `vpc` object still counts as one, because only its presence is looked at.
  expect(lastOf({ failureDestinationArn: topic, vpc: { subnetIds: [], securityGroupIds: [] } })).toEqual([
    ['FailureDestination', 'sns:Publish', topic],
    ['VpcNetworkInterfaces', 'ec2:AssignPrivateIpAddresses', '*'],
  ]);
  expect(lastOf({ triggerMode: 'eventbridge', failureDestinationArn: queue })).toEqual([
    ['FailureDestination', 'sqs:SendMessage', queue],
  ]);
  // The failure destination is given on purpose: with "sqs" it must not lead to a statement of its
  // own.
  const inChina: Partial<DeployParams> = {
    triggerMode: 'sqs',
    region: 'cn-north-1',
    failureDestinationArn: queue,
  };
  // Partition, Region and account all end up in the queue's ARN, which is put together rather than
  // passed in.
  expect(lastOf(inChina, { ...account, partition: 'aws-cn' })).toEqual([
    [
      'ConsumeTriggerQueue',
      'sqs:ChangeMessageVisibility',
      'arn:aws-cn:sqs:cn-north-1:123456789012:corvane-thumbs-s3-events',
    ],
  ]);
});

test('what is no action, or would widen the rights of a function, is refused', () => {
  expect(normalizeIamActions([' s3:GetObject ', 's3:GetObject', '', null, 'ec2:Describe*'])).toEqual([
    'ec2:Describe*',
    's3:GetObject',
  ]);
  // "IAM:PassRole" fails for its upper-case service, before the refusal of `iam` is reached.
  for (const action of ['S3:GetObject', 's3:Get Object', 's3', '*', 'IAM:PassRole']) {
    expect(() => normalizeIamActions([action])).toThrow(
      `"${action}" is not a valid IAM action (expected service:Action).`,
    );
  }
  // These are well-formed, so the other error has to come.
  for (const action of ['iam:PassRole', 'sts:AssumeRole', 'organizations:ListAccounts']) {
    expect(() => normalizeIamActions([action])).toThrow(
      `Refusing to grant "${action}" to a Lambda execution role.`,
    );
  }
});

// Near misses are among them: `GetObjectCommandInput` has no word boundary after "Command", and
// "renew Upload(" none before "new". `download_fileobj` counts, as it contains `download_file`,
// and so does a name in a comment.
test.each([
  ['type Input = GetObjectCommandInput', []],
  ['s3.download_fileobj(bucket, key, file)', ['s3:GetObject']],
  ['await new Upload({ client }).done()', ['s3:PutObject']],
  ['renew Upload(x)', []],
  ['new CopyObjectCommand({})', ['s3:GetObject', 's3:PutObject']],
  ['s3.delete_objects(Bucket=bucket)', ['s3:DeleteObject']],
  ['// RestoreObjectCommand', ['s3:RestoreObject']],
  [
    'boto3.client("s3tables")',
    ['s3tables:GetTable', 's3tables:GetTableMetadataLocation', 's3tables:UpdateTableMetadataLocation'],
  ],
  ["boto3.client('sns'); table.put_item()", ['dynamodb:PutItem', 'sns:Publish']],
])('%s needs %j', (code, actions) => {
  // Order matters: `dynamodb:PutItem` comes before `sns:Publish` by sorting, although its pattern
  // stands later in the table.
  expect(inferActionsFromCode(code)).toEqual(actions);
});
