/*
 * Takes one function through its whole life at a test AWS: role, deploy, second deploy, bucket
 * permission and removal. All of it is a single test because each step needs what the one before
 * has left behind.
 */
import { Lambda } from '@aws-sdk/client-lambda';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const region = 'us-east-1';
const read = { functionName: 'read', region };

test('a function is made, changed and removed step by step', async () => {
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a', Body: 'hello' }));
  using session = new TestLambda(aws.credentials);
  const { api } = session;
  const role = { roleName: 'reader', bucketName: 'photos', region, enableXray: true };
  const made = await api.lambdaBuilderCreateExecutionRole(role);
  expect(made).toEqual({
    success: true,
    roleArn: 'arn:aws:iam::123456789012:role/reader',
    reused: false,
  });
  // Asking again gives the same ARN and only turns reused to true, so a repeated step does no
  // harm.
  expect(await api.lambdaBuilderCreateExecutionRole(role)).toEqual({ ...made, reused: true });

  const deploy = (more: object) =>
    api.lambdaBuilderDeployFunction({
      ...read,
      runtime: 'nodejs24.x',
      handler: 'index.handler',
      roleArn: 'arn:aws:iam::123456789012:role/reader',
      ...more,
    });
  const code = `import { S3Client, GetObjectCommand } from '@aws-sdk/client-s3';
    export const handler = async () =>
      (await new S3Client().send(new GetObjectCommand({ Bucket: 'photos', Key: 'a' }))).Body.transformToString();`;
  expect(await deploy({})).toMatchObject({ success: false, error: 'No code provided' });
  // That updated is false also shows that the refused deploy above made no function.
  expect(await deploy({ code, memorySize: 1024, environment: { A: '1' } })).toMatchObject({ updated: false });
  const lambda = new Lambda({ region, credentials: aws.credentials });
  // Calling the function proves that the package loads and can read the object. The payload is
  // JSON, hence the quotes around hello.
  const { Payload } = await lambda.invoke({ FunctionName: 'read' });
  expect(Payload!.transformToString()).toBe('"hello"');
  expect(await deploy({ code })).toMatchObject({ updated: true });
  const settings = await lambda.getFunctionConfiguration({ FunctionName: 'read' });
  // The second deploy named neither memory nor environment. The 1024 MB fall back to 256 and the
  // variable A is gone, as a deploy replaces settings and does not merge them.
  expect([settings.MemorySize, settings.Environment]).toEqual([256, undefined]);

  const permission = { ...read, bucketName: 'photos', accountId: '123456789012' };
  const added = await api.lambdaBuilderAddS3Permission(permission);
  expect(added).toMatchObject({ statementId: expect.stringMatching(/^S3Invoke-photos-\d+$/) });
  // The reply is either a success or a failure, and the check narrows its type before the id is
  // read.
  const statementId = 'statementId' in added ? added.statementId : '';
  expect(await api.lambdaBuilderRemoveS3Permission({ ...read, statementId })).toEqual({ success: true });
  expect(await api.lambdaBuilderDeleteFunction(read)).toEqual({ success: true });
  // The role was made with tracing, so two managed policies and the inline one have to come off
  // before it can go.
  expect(await api.lambdaBuilderDeleteExecutionRole(role)).toEqual({ success: true });
  // A second removal is not passed over in silence: the code from AWS reaches the caller.
  expect(await api.lambdaBuilderDeleteFunction(read)).toMatchObject({ code: 'ResourceNotFoundException' });
});
