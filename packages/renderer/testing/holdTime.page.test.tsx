/*
 * Checks that `holdTime` still runs, when a test ends, what was put off in it; the second test
 * awaits the promise that the first leaves in `putOff`, so their order matters.
 */
import { expect, test } from 'vitest';
import { holdTime } from './holdTime.ts';

let putOff: Promise<string>;

test('a test ends while something is put off to the next moment', () => {
  holdTime();
  putOff = new Promise((resolve) => setTimeout(resolve, 0, 'done'));
});

test('it is done all the same, as the next test may wait for it', async () => {
  const late = new Promise((resolve) => setTimeout(resolve, 1000, 'never'));
  expect(await Promise.race([putOff, late])).toBe('done');
});
