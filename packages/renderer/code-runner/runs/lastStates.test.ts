/*
 * Checks that `lastStates` keeps the last visible state of a line overprinted by carriage returns,
 * and turns Windows line ends into plain ones.
 */
import { expect, test } from 'vitest';
import { lastStates } from './lastStates.ts';

test.each([
  ['a\nb\n', 'a\nb\n'],
  ['a\r\nb\r\n', 'a\nb\n'],
  [
    'Completed 1 MiB/2 MiB\rCompleted 2 MiB/2 MiB\rupload: a to s3://b/a          \nb\n',
    'upload: a to s3://b/a\nb\n',
  ],
  ['a\nCompleted 1 MiB/2 MiB\r', 'a\nCompleted 1 MiB/2 MiB'],
])('of %j stays %j', (output, shown) => {
  expect(lastStates(output)).toBe(shown);
});
