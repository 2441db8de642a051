/*
 * Checks which failures the retry helpers wait out, for how long, and what they say when they give
 * up. The waits are recorded instead of slept, so the tests take no real time. A role made by the
 * deploy is given longer than one the user chose, because a chosen role may need a change that
 * waiting does not bring.
 */
import { expect, test } from 'vitest';
import { codedError } from '../../errors/codedError.ts';
import { withDestinationValidationRetry, withIamPropagationRetry } from './retries.ts';

const refused = (message: string) => codedError('InvalidParameterValueException', message);
const notAssumed = 'The role defined for the function cannot be assumed by Lambda.';
const noRight = 'The provided execution role does not have permissions to call ReceiveMessage on SQS';
const fix = "Corvane doesn't change an existing role: update it in IAM, refresh preflight, and deploy again.";

function makeRun() {
  const told: string[] = [];
  const waits: number[] = [];
  // Stands for the running deploy: messages and waits are noted, the waits in seconds.
  const run = {
    log: (message: string) => void told.push(message),
    wait: async (milliseconds: number) => void waits.push(milliseconds / 1000),
  };
  return { run, told, waits };
}

/** Fails as often as there are errors, then succeeds. */
function failing(...errors: Error[]) {
  // The rest parameter is a fresh array, so taking errors from it leaves the caller's list whole,
  // and the lists below can be used again.
  return async () => {
    const error = errors.shift();
    if (error) throw error;
    return 'done';
  };
}

test('a new role is waited for, longer each time', async () => {
  const { run, told, waits } = makeRun();
  // Five failures use up the five waits, 62 seconds in all, and the sixth try succeeds.
  const five = Array.from({ length: 5 }, () => refused(notAssumed));
  expect(await withIamPropagationRetry(run, undefined, failing(...five))).toBe('done');
  expect(waits).toEqual([2, 4, 8, 16, 32]);
  expect(told[1]).toBe('Waiting for IAM propagation (retry 2, 4s)...');
  // A sixth failure finds no wait left, and the last error is the one passed on.
  const six = failing(...five, refused(noRight));
  await expect(withIamPropagationRetry(run, undefined, six)).rejects.toThrow(noRight);
});

test.each([
  refused('Uploaded file must be a non-empty zip'),
  codedError('AccessDeniedException', 'not authorized to perform lambda:CreateFunction on this role'),
])('nobody waits where that cannot help: %s', async (error) => {
  // The very same error must come out, neither wrapped nor reworded, with or without a chosen
  // role.
  const { run, waits } = makeRun();
  await expect(withIamPropagationRetry(run, undefined, failing(error))).rejects.toBe(error);
  await expect(withIamPropagationRetry(run, 'mine', failing(error))).rejects.toBe(error);
  expect(waits).toEqual([]);
});

test('the user hears what to change about a role of theirs', async () => {
  const { run, told, waits } = makeRun();
  // With a chosen role there are three waits, 12 seconds in all, so the fourth failure is final
  // and becomes advice on the trust policy.
  const four = Array.from({ length: 4 }, () => refused(notAssumed));
  await expect(withIamPropagationRetry(run, 'mine', failing(...four))).rejects.toThrow(
    `Lambda cannot assume the existing role mine: its trust policy must allow lambda.amazonaws.com to call sts:AssumeRole. ${fix}`,
  );
  expect(waits).toEqual([2, 4, 6]);
  expect(told[0]).toBe('Waiting for Lambda to accept role mine (retry 1, 2s)...');
  await expect(withIamPropagationRetry(run, 'mine', failing(refused(noRight)))).rejects.toThrow(
    `The existing role mine does not allow sqs:ReceiveMessage, which Lambda needs for this deployment (preflight warned about missing permissions). ${fix} Lambda said: ${noRight}`,
  );
  // Still the three waits from before: a right missing from a chosen role is reported at once.
  expect(waits).toHaveLength(3);
});

test('S3 gets time to reach a new destination', async () => {
  const { run, waits } = makeRun();
  // One error object can serve four times, as it is just thrown again. The four waits come to 30
  // seconds.
  const late = new Error('Unable to validate the following destination configurations');
  expect(await withDestinationValidationRetry(run, failing(late, late, late, late))).toBe('done');
  expect(waits).toEqual([2, 4, 8, 16]);
});
