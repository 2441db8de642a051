/*
 * Checks how trigger targets are sorted into missing, unknown and present, with repeated and
 * incomplete triggers among them. Only the function named there gets a canned answer, hidden is
 * denied, and gone has never been made.
 */
import { Lambda } from '@aws-sdk/client-lambda';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { checkLambdaTriggerTargets } from './checkTriggerTargets.ts';

const aws = await startAwsForTests({
  answers: [
    {
      match: ({ service, path }) => service === 'lambda' && path.includes('there'),
      reply: () => Response.json({ FunctionName: 'there' }),
    },
  ],
});
const arn = (name: string) => `arn:aws:lambda:us-east-1:123456789012:function:${name}`;

test('tells the functions that are gone from those that may not be looked at', async () => {
  aws.fault(({ path }) => path.includes('hidden'), {
    status: 403,
    code: 'AccessDeniedException',
    message: 'No',
  });
  // A spy, so that the Regions asked for can be checked afterwards.
  const lambdaIn = vi.fn(
    async (region: string | undefined) => new Lambda({ region: region!, credentials: aws.credentials }),
  );
  // Covers a function that is named three times, once without an id, and a trigger that names none
  // at all.
  const triggers = [
    { id: 'a', functionArn: arn('gone') },
    { id: 'b', functionArn: arn('hidden') },
    { functionArn: arn('gone') },
    { id: 'c', functionArn: arn('there').replace('us-east-1', 'eu-west-1') },
    { id: 'd' },
    { id: 'e', functionArn: arn('gone') },
  ];
  expect(await checkLambdaTriggerTargets(triggers, lambdaIn)).toEqual([
    { functionArn: arn('gone'), triggerIds: ['a', 'e'], status: 'missing' },
    { functionArn: arn('hidden'), triggerIds: ['b'], status: 'unknown', error: expect.any(String) },
  ]);
  // Three different functions make three requests, although gone is named three times.
  expect(aws.requests({ service: 'lambda' })).toHaveLength(3);
  // The Region comes from each ARN, so the function in eu-west-1 is not looked for in us-east-1.
  expect(lambdaIn.mock.calls.flat()).toEqual(['us-east-1', 'us-east-1', 'eu-west-1']);
  expect(await checkLambdaTriggerTargets([], lambdaIn)).toEqual([]);
});
