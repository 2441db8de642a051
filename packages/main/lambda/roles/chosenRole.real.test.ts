/*
 * Checks deployments with an execution role that the user has chosen. The AWS environment answers
 * SimulatePrincipalPolicy from the variable denied, so a test can set which actions the role
 * lacks, or that the simulation itself is forbidden. The tests follow the role from preflight to
 * deployment: it is used without changes, lacking permissions give warnings but no blockers, and a
 * role that cannot run the function ends the preflight with an error.
 */
import { IAM } from '@aws-sdk/client-iam';
import { Lambda } from '@aws-sdk/client-lambda';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { deployFunction, idleFunction } from '../../../../test/support/deployFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

/** What the role lacks; nothing can be asked when it is missing. */
let denied: string[] | undefined;
const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    {
      match: 'SimulatePrincipalPolicy',
      reply(_, body) {
        // Undefined and an empty list differ: undefined forbids the simulation with a 403, while
        // an empty list allows every action.
        if (!denied) {
          const error =
            '<ErrorResponse><Error><Code>AccessDenied</Code><Message>No</Message></Error></ErrorResponse>';
          return new Response(error, { status: 403, headers: { 'content-type': 'text/xml' } });
        }
        // The request is form-encoded with one field per action, as in
        // ActionNames.member.1=s3:GetObject. Each action needs its own result, because the check
        // counts one without a result as missing.
        const actions = [...new URLSearchParams(body)].filter(([name]) => name.startsWith('ActionNames'));
        const results = actions.map(([, action]) => {
          const decision = denied!.includes(action) ? 'implicitDeny' : 'allowed';
          return `<member><EvalActionName>${action}</EvalActionName><EvalDecision>${decision}</EvalDecision></member>`;
        });
        return new Response(
          `<SimulatePrincipalPolicyResponse><SimulatePrincipalPolicyResult><EvaluationResults>${results.join('')}</EvaluationResults></SimulatePrincipalPolicyResult></SimulatePrincipalPolicyResponse>`,
          { headers: { 'content-type': 'text/xml' } },
        );
      },
    },
  ],
});
const iam = new IAM({ region: aws.region, credentials: aws.credentials });
const account = '123456789012';
const existingRoleArn = `arn:aws:iam::${account}:role/team/worker`;
/**
 * Differs from idleFunction in the role alone, so deploying idleFunction afterwards switches the
 * same function away from the chosen role.
 */
const params: DeployParams = { ...idleFunction, existingRoleArn };

// Tests overwrite denied, so it is set back each time to a role that lacks nothing.
beforeEach(async () => {
  denied = [];
  await makeRole('worker', 'lambda.amazonaws.com');
});

/**
 * The Service in the trust policy decides who may assume the role. The path puts team/ into the
 * ARN, which the case of another path below relies on.
 */
const makeRole = (RoleName: string, Service: string) =>
  iam.createRole({
    RoleName,
    Path: '/team/',
    AssumeRolePolicyDocument: JSON.stringify({
      Version: '2012-10-17',
      Statement: { Effect: 'Allow', Principal: { Service }, Action: 'sts:AssumeRole' },
    }),
  });

test('a function runs as the role that the user has chosen, which nobody changes', async () => {
  using session = new TestLambda(aws.credentials);
  expect(await session.api.lambdaBuilderPreflight(params)).toMatchObject({
    role: { source: 'existing', arn: existingRoleArn, permissionCheck: { status: 'ok', missing: [] } },
    plan: { roleName: 'worker', inlinePolicyAction: 'requirements only', managedPolicies: [] },
    blockers: [],
  });
  aws.reset();
  const result = await deployFunction(session, params);
  expect(result).toMatchObject({ success: true, roleArn: existingRoleArn });
  // Whatever does not start with Get, List or Simulate counts as a change, and so does an IAM
  // request without an operation name.
  const changes = aws.requests(
    ({ service, operation = '' }) => service === 'iam' && !/^(Get|List|Simulate)/.test(operation),
  );
  expect(changes).toEqual([]);

  const lambda = new Lambda({ region: aws.region, credentials: aws.credentials });
  // Asks Lambda anew on each call, since the second deployment is expected to remove the tag.
  const readTags = async () => (await lambda.getFunction({ FunctionName: params.functionName })).Tags;
  expect(await readTags()).toMatchObject({ CorvaneExecutionRole: 'existing' });
  expect(await deployFunction(session, idleFunction)).toMatchObject({ success: true });
  expect(await readTags()).not.toHaveProperty('CorvaneExecutionRole');
});

test('what the role lacks is said, with what goes wrong, and stops nobody', async () => {
  using session = new TestLambda(aws.credentials);
  // The first action is needed to read from the bucket, the second because tracing is switched on.
  // They belong to different requirements, so each gets a warning of its own.
  denied = ['s3:GetObject', 'xray:PutTraceSegments'];
  const review = await session.api.lambdaBuilderPreflight({ ...params, enableXray: true });
  expect(review).toMatchObject({
    blockers: [],
    warnings: [
      expect.stringContaining(`Uses existing role ${existingRoleArn} without changes`),
      'This role does not allow s3:GetObject on photos; the function will fail to read objects until you add it.',
      'This role does not allow xray:PutTraceSegments on X-Ray; active tracing will not record traces until you add it.',
    ],
  });
  // From here on the simulation is denied. The preflight still gives a review, with one warning
  // that lists what the role should allow.
  denied = undefined;
  expect(await session.api.lambdaBuilderPreflight(params)).toMatchObject({
    role: { permissionCheck: { status: 'unavailable' } },
    warnings: [
      expect.anything(),
      expect.stringContaining(
        '(iam:SimulatePrincipalPolicy was denied). Make sure it allows: logs:CreateLogGroup',
      ),
    ],
  });
});

// Apart from the first, each ARN differs from the working one in one part. For another path, team/
// is cut out, which gives role/worker while the role stands at role/team/worker.
test.each([
  ['none', 'Choose an existing execution role', ''],
  ['another account', 'belongs to account 999999999999', existingRoleArn.replace(account, '999999999999')],
  ['another partition', 'is in the aws-cn partition', existingRoleArn.replace('aws', 'aws-cn')],
  ['no role', 'was not found in account', existingRoleArn.replace('worker', 'nobody')],
  ['another path', `exists as ${existingRoleArn}`, existingRoleArn.replace('team/', '')],
  ['a role of others', 'does not trust lambda.amazonaws.com', existingRoleArn.replace('worker', 'machine')],
])('a role that cannot run the function is refused: %s', async (_, reason, arn) => {
  // This role exists but trusts EC2, which sets its case apart from the one where no role has the
  // name.
  await makeRole('machine', 'ec2.amazonaws.com');
  using session = new TestLambda(aws.credentials);
  expect(await session.api.lambdaBuilderPreflight({ ...params, existingRoleArn: arn })).toMatchObject({
    success: false,
    error: expect.stringContaining(reason),
  });
});
