/*
 * Checks readLog and readOn against the Lambda API of the test environment instead of a fake. A
 * function writes numbered lines, so the numbers read back show whether any line is missing,
 * doubled or out of order.
 */
import { Lambda } from '@aws-sdk/client-lambda';
import { expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { readLog, readOn } from './followedLog.ts';
import type { ReadLogPage } from './readNewestEvents.ts';

const aws = await startAwsForTests();

test('of a function that writes much, the last lines are shown, and then those that follow', async () => {
  // The full stop marks where a number ends, which linesOf relies on; "to" itself is not written.
  const source = `export const handler = ({ from, to }) => {
    for (let line = from; line < to; line++) console.log('line ' + line + '.');
  };`;
  const functionName = await makeFunction(aws.client(), { FunctionName: 'chat', source });
  const lambda = new Lambda({ region: aws.region, credentials: aws.credentials });
  const write = (from: number, to: number) =>
    lambda.invoke({ FunctionName: 'chat', Payload: JSON.stringify({ from, to }) });
  const session = new TestLambda(aws.credentials);
  onTestFinished(() => session[Symbol.dispose]());
  // The filter leaves out the lines that Lambda itself logs around a call, which have no number
  // for linesOf to find.
  const readPage: ReadLogPage = (asked) =>
    answerOf(
      session.api.lambdaBuilderGetFunctionLogs({
        ...asked,
        functionName,
        region: aws.region,
        filterPattern: 'line',
      }),
    );
  const linesOf = ({ events }: Awaited<ReturnType<typeof readLog>>) =>
    events.map(({ message }) => Number(/line (\d+)\./.exec(message)![1]));
  const numbers = (from: number, to: number) => Array.from({ length: to - from }, (_, place) => from + place);

  await write(0, 2300);
  const log = await readLog(readPage, 60);
  // The newest 500 of 2,300 lines begin at 1800.
  expect(linesOf(log)).toEqual(numbers(1800, 2300));
  await write(2300, 2303);
  // readOn goes back a minute before the last reading, so it may also add lines older than those
  // 500. Just the last 500 + 3 are compared.
  expect(linesOf(await readOn(readPage, log)).slice(-503)).toEqual(numbers(1800, 2303));
});
