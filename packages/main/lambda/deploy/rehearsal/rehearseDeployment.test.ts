/*
 * Runs whole rehearsals and checks what they report as made, taken back or left behind. A
 * rehearsal fails on purpose after the trigger is set up, so success is false even when all goes
 * well, and the rollback status tells the outcome. Resources are listed in the order of their
 * making, named by the action that undoes them.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { expect, test } from 'vitest';
import { rehearseDeployment } from './rehearseDeployment.ts';

const params: DeployParams = {
  functionName: 'thumbs',
  region: 'eu-west-1',
  runtime: 'nodejs24.x',
  handler: 'index.handler',
  code: 'exports.handler = async () => {};',
  bucketName: 'photos',
  events: ['s3:ObjectCreated:*'],
  prefix: 'my photos/',
};
const basicPolicy = 'arn:aws:iam::aws:policy/service-role/AWSLambdaBasicExecutionRole';
/**
 * What undoes a role made by the deploy, in the order in which its parts were made.
 */
const ofRole = [
  'delete role OndrithCorvane-Lambda-thumbs',
  `detach ${basicPolicy}`,
  'delete CorvaneLambdaAccess',
];
/**
 * Maps the undoing action to how it went, such as "delete function" to "failed".
 */
const outcomes = (result: Awaited<ReturnType<typeof rehearseDeployment>>) =>
  Object.fromEntries(result.resources?.map(({ action, rollback }) => [action, rollback]) ?? []);

test('a rehearsal shows all that a deploy makes, and takes it back in the other order', async () => {
  const result = await rehearseDeployment(params, false);
  expect(result).toMatchObject({
    success: false,
    mode: 'local-rehearsal',
    error: 'Local rehearsal: late-stage failure after trigger configuration',
    roleArn: 'arn:aws:iam::000000000000:role/OndrithCorvane-Lambda-thumbs',
    rollbackStatus: 'completed',
    manualCleanup: [],
  });
  const made = [...ofRole, 'delete function', 'remove invoke permission', 'restore bucket notifications'];
  expect(result.resources?.map(({ action }) => action)).toEqual(made);
  // Progress after the rollback starts must name the same actions, last made first.
  const told = result.progress.slice(result.progress.indexOf('Rolling back...') + 1);
  expect(told).toEqual(made.toReversed().map((action) => `Rolled back: ${action}`));
  expect(result.warnings?.at(-1)).toMatch(/^Local rehearsal only\./);
});

test('a function that cannot be deleted keeps its role, and all else is still taken back', async () => {
  const result = await rehearseDeployment(params, true);
  expect(result.rollbackStatus).toBe('incomplete');
  // The role is made before the function, so its turn comes after the failed deletion, and its
  // three parts count as failed, too. What was made later had already been undone by then.
  expect(outcomes(result)).toEqual({
    ...Object.fromEntries(ofRole.map((action) => [action, 'failed'])),
    'delete function': 'failed',
    'remove invoke permission': 'completed',
    'restore bucket notifications': 'completed',
  });
  expect(result.rollbackFailures?.[0]).toBe('delete function: Local rehearsal: cleanup deletion denied');
  // Three parts of the role and the function itself are left to the user.
  expect(result.manualCleanup).toHaveLength(4);
});

test('a role that the user has chosen is not touched', async () => {
  // The path team/ belongs to the ARN, not to the name, so the role is called worker.
  const existingRoleArn = 'arn:aws:iam::123456789012:role/team/worker';
  const result = await rehearseDeployment({ ...params, existingRoleArn }, false);
  expect(result).toMatchObject({ roleArn: existingRoleArn, roleName: 'worker', rollbackStatus: 'completed' });
  // No entry of the role appears, so the rollback has nothing of it to undo.
  expect(result.resources?.map(({ type }) => type)).toEqual(['function', 'invoke-permission', 'trigger']);
});

test.each<[string, Partial<DeployParams>, string[]]>([
  [
    'a rule',
    { triggerMode: 'eventbridge' },
    [
      'restore bucket notifications',
      'restore EventBridge rule corvane-thumbs-s3',
      'remove invoke permission',
    ],
  ],
  [
    'queues and an alias',
    { triggerMode: 'sqs', publishVersion: true, aliasName: 'live' },
    [
      'delete version 1',
      'delete alias live',
      'delete queue corvane-thumbs-s3-dlq',
      'delete queue corvane-thumbs-s3-events',
      'restore bucket notifications',
      'delete event source mapping',
    ],
  ],
])('%s come and go', async (_, more, made) => {
  const result = await rehearseDeployment({ ...params, ...more }, false);
  expect(result.rollbackStatus).toBe('completed');
  // Skips the first four actions, which are the three of the role and the deletion of the
  // function.
  expect(result.resources?.map(({ action }) => action).slice(4)).toEqual(made);
  expect(result.warnings?.[0]).toMatch(/^Uploaded ZIP is deployed as-is/);
});

test('what could not be deployed is refused here, too', async () => {
  // Both faults are told in one message, and empty progress shows that no step was taken.
  expect(await rehearseDeployment({ ...params, functionName: 'a b', events: [] }, false)).toMatchObject({
    success: false,
    error:
      'Function name must be 1-64 letters, numbers, hyphens, or underscores. Select at least one S3 event.',
    progress: [],
  });
  const code = 'new PutObjectCommand({ Key: "my photos/small.jpg" })';
  // The output prefix lies within the trigger's prefix "my photos/", so a written file would start
  // the function again.
  const risky = { ...params, code, outputPrefix: 'my photos/small/' };
  expect((await rehearseDeployment(risky, false)).error).toMatch(/^Recursive trigger risk: /);
  // Once acknowledged, the same risk no longer stops the deploy but comes as its first warning.
  const acknowledged = await rehearseDeployment({ ...risky, acknowledgeRecursionRisk: true }, false);
  expect(acknowledged.rollbackStatus).toBe('completed');
  expect(acknowledged.warnings?.[0]).toContain('my photos/small/');
});
