/*
 * Breaks deploys at chosen points and checks what is reported and what is left in the account.
 * Faults are set on a test AWS: they refuse a request, or run a callback when it arrives. The
 * tests then compare the result, the progress events or a snapshot of the account with what they
 * should be. Two of them walk through a deploy change by change, so that an interruption is tried
 * at one point after another. The account is erased before each test and holds just the photos
 * bucket when it starts.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { DeployProgress, DeployStepId } from '@corvane/bridge/lambda/deployment.ts';
import type { TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import { beforeEach, expect, test } from 'vitest';
import type { Fault, Match } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { deployFunction, idleFunction } from '../../../../test/support/deployFunction.ts';
import { readAccount } from '../../../../test/support/readAccount.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

/** What Lambda says of the function in place of the truth. */
let untrue: object | undefined;
const aws = await startAwsForTests({
  answers: [
    {
      // Only reads of the function itself are answered this way, and only while `untrue` is set;
      // changes still get through to the test AWS.
      match: ({ method, path }) => !!untrue && method === 'GET' && path.endsWith('/functions/thumbs'),
      reply: () => Response.json({ Configuration: untrue }),
    },
  ],
});
const refused: Fault = { status: 403, code: 'AccessDenied', message: 'You may not do that' };
/**
 * Also called inside a loop below, where each round needs an empty account.
 */
const begin = async () => {
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
};
beforeEach(begin);

const posts = (path: RegExp): Match => ({ service: 'lambda', method: 'POST', path });

test.each<[DeployStepId, Match, Fault?]>([
  // Who is signed in is read once before the first step, and again before the first change.
  ['account', { service: 'sts' }, { after: 1 }],
  ['package', { service: 'sts' }, { after: 2 }],
  ['role', 'PutRolePolicy'],
  ['function', posts(/functions$/)],
  ['config', posts(/versions$/)],
  ['permission', posts(/policy$/)],
  ['trigger', 'PutBucketNotificationConfiguration'],
])('what AWS refuses at the step "%s" is told there, with the reason', async (stepId, match, more) => {
  using session = new TestLambda(aws.credentials);
  const params = { ...idleFunction, publishVersion: true, deployId: 'mine' };
  // `more` can shift the point of failure: with after: 1 the first STS request passes and the
  // second is refused. With times: 1 a single request fails, so the rollback's own requests get
  // through.
  const result = await deployFunction(session, params, () =>
    aws.fault(match, { ...refused, ...more, times: 1 }),
  );
  // The first two steps change nothing in AWS, so there is nothing to take back when they fail.
  const hasChanged = !['account', 'package'].includes(stepId);
  expect(result).toMatchObject({
    error: refused.message,
    rollbackStatus: hasChanged ? 'completed' : 'not-needed',
    manualCleanup: [],
  });
  const steps = session.events.map(([, step]) => step as DeployProgress);
  // Compares the whole list, so a second failed event, or one at another step, would break the
  // test.
  expect(steps.filter(({ status }) => status === 'failed')).toEqual([
    { deployId: 'mine', stepId, status: 'failed', message: refused.message },
  ]);
});

test.each([
  ['a new function', /functions$/, { State: 'Failed', StateReason: 'The subnet is full' }],
  [
    'a function that it has run before',
    /configuration$/,
    { LastUpdateStatus: 'Failed', LastUpdateStatusReason: 'The subnet is full' },
  ],
])('%s that Lambda cannot set up is told with the reason, and is as before', async (_, path, state) => {
  using session = new TestLambda(aws.credentials);
  // A new function reports failure in State, an updated one in LastUpdateStatus; the key tells
  // which case this is.
  const isNew = 'State' in state;
  const params = { ...idleFunction, environment: { TOKEN: 'secret' } };
  // Deployed once beforehand, so that the deploy under test is an update.
  if (!isNew) await deployFunction(session, params);
  const before = await readMade();
  // Gives back a callback: say(x) makes Lambda report x once it runs, and say() returns to the
  // truth.
  const say = (said?: object) => () => {
    untrue = said;
  };
  // Put into the false answer so that the check for 'secret' below would notice if the function's
  // variables got into the result.
  const Environment = { Variables: params.environment };
  // Makes the second deploy differ in its settings, so a rollback that did not restore them would
  // show in the snapshot.
  const result = await deployFunction(session, { ...params, memorySize: 512 }, () => {
    // Until the rollback begins to change it.
    aws.fault(
      { method: isNew ? 'DELETE' : 'PUT', path: isNew ? /thumbs$/ : /code$/ },
      { after: isNew ? 0 : 1, meanwhile: say() },
    );
    // The false answer begins with the request that creates the function or updates its settings,
    // so the wait after it meets the failure.
    aws.fault({ path }, { times: 1, meanwhile: say({ ...state, Environment }) });
  });
  expect(result).toMatchObject({
    error: 'Lambda could not set thumbs up: The subnet is full',
    rollbackStatus: 'completed',
  });
  expect(JSON.stringify(result)).not.toContain('secret');
  expect(await readMade()).toEqual(before);
});

/**
 * Lambda requests are told apart by HTTP method, others by operation name. A request without a
 * name counts as a change.
 */
const changes: Match = ({ service, method, operation = '' }) =>
  service === 'lambda' ? method !== 'GET' : !/^(Get|Head|List|Describe)/.test(operation);

/** All that a deploy makes, without what is another one each time. */
const readMade = async () =>
  JSON.stringify(await readAccount(aws.client(), 'photos')).replace(
    /[\da-f]{8}(-[\da-f]{4,}){4}|Corvane-\w+-\d+/g,
    'id',
  );

test.each<TriggerMode>(['s3', 'eventbridge', 'sqs'])(
  'a deploy by way of %s that ended with its program is completed by the next, wherever it was',
  async (triggerMode) => {
    using session = new TestLambda(aws.credentials);
    const params = { ...idleFunction, triggerMode, enableXray: true, reservedConcurrency: 5 };
    expect(await deployFunction(session, params, () => aws.reset())).toMatchObject({ success: true });
    const made = await readMade();
    const count = aws.requests(changes).length;
    // With a count of 4 this tries 1, 2 and 3: at least one change has got through and at least
    // one is still to come.
    for (let after = 1; after < count; after++) {
      await begin();
      // Nothing more reaches AWS, and so nothing is taken back.
      const broken = await deployFunction(session, params, () => aws.fault(changes, { ...refused, after }));
      // Lifts the refusal, which has no limit on its count, so that the preflight and the next
      // deploy can work.
      aws.reset();
      expect(broken.rollbackStatus).toBe('incomplete');
      const role = { exists: true, action: 'reuse' };
      // The role is there in each round, but the function only if the deploy got that far; the
      // preflight has to tell the two apart.
      const isMade = broken.functionArn !== undefined;
      expect(await session.api.lambdaBuilderPreflight(params)).toMatchObject({
        role,
        function: { exists: isMade, action: isMade ? 'update' : 'create' },
        blockers: [],
      });
      expect(await deployFunction(session, params)).toMatchObject({ success: true });
      expect(await readMade(), `after ${after} changes`).toBe(made);
    }
  },
  120_000,
);

test('a deploy whose user signs out is taken back, wherever it was', async () => {
  const before = await readMade();
  const params = { ...idleFunction, triggerMode: 'sqs' as const, publishVersion: true, aliasName: 'live' };
  // Has no upper bound: it ends in the round where the deploy has no change left to set off the
  // sign-out.
  for (let after = 0; ; after++) {
    using session = new TestLambda(aws.credentials);
    let left: Promise<unknown> | undefined;
    const leave = () => {
      left = session.logOut();
    };
    // No refusal here: the user signs out just as change number after + 1 arrives.
    const result = await deployFunction(session, params, () =>
      aws.fault(changes, { after, times: 1, meanwhile: leave }),
    );
    // The sign-out is waited for, so that it is not still running when the account is read.
    await left;
    aws.reset();
    if (!left) {
      expect(result.success).toBe(true);
      break;
    }
    expect(result, `after ${after} changes`).toMatchObject({
      success: false,
      error: 'Stopped because you signed out.',
    });
    // The account is not erased between rounds, so anything that one rollback left behind would
    // still show in the next.
    expect(await readMade(), `after ${after} changes`).toBe(before);
  }
}, 120_000);
