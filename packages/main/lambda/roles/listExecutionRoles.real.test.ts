/*
 * Fills a test AWS with 103 roles, of which Lambda may assume two, and lists them through the same
 * API that the app's requests use. Then it makes IAM refuse the listing and expects a reply that
 * says so, not a thrown error.
 */
import { IAM } from '@aws-sdk/client-iam';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests();

test('lists the roles that functions can run as, also behind the first page', async () => {
  const iam = new IAM({ region: aws.region, credentials: aws.credentials });
  const create = (RoleName: string, service: string, more = {}) => {
    const statement = { Effect: 'Allow', Principal: { Service: service }, Action: 'sts:AssumeRole' };
    const AssumeRolePolicyDocument = JSON.stringify({ Version: '2012-10-17', Statement: [statement] });
    return iam.createRole({ RoleName, AssumeRolePolicyDocument, ...more });
  };
  // The listing asks for 100 roles at a time, so these alone make it go on to a second page.
  for (let i = 0; i < 101; i++) await create(`machine-${i}`, 'ec2.amazonaws.com');
  await create('Zebra', 'lambda.amazonaws.com');
  await create('apple', 'lambda.amazonaws.com', { Path: '/team/', Description: 'Ours' });
  using session = new TestLambda(aws.credentials);
  const list = () => session.api.lambdaBuilderListExecutionRoles({ region: 'us-east-1' });
  const arn = 'arn:aws:iam::123456789012:role';
  // By character codes "Zebra" would come before "apple"; the expected order is that of
  // localeCompare.
  expect(await list()).toEqual({
    success: true,
    truncated: false,
    roles: [
      { roleName: 'apple', roleArn: `${arn}/team/apple`, path: '/team/', description: 'Ours' },
      { roleName: 'Zebra', roleArn: `${arn}/Zebra`, path: '/' },
    ],
  });
  aws.fault('ListRoles', { status: 403, code: 'AccessDenied', message: 'No' });
  expect(await list()).toMatchObject({ success: false, accessDenied: true, roles: [] });
});
