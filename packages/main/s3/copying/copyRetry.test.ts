/*
 * Drives the retry with requests that fail on purpose, and checks how often it asks again and what
 * finally reaches the caller.
 */
import { expect, it } from 'vitest';
import { withS3CopyRetry } from './copyRetry.ts';

// Four tries have three waits between them: a fourth failure ends it without another wait.
it.each([
  [3, 'done'],
  [4, 'failed'],
])('after %i passing failures it is %s', async (failures, outcome) => {
  const waits: number[] = [];
  let left = failures;
  const sent = withS3CopyRetry(
    async () => {
      if (left-- > 0) throw { name: 'SlowDown' };
      return 'done';
    },
    async (milliseconds) => waits.push(milliseconds),
  );
  expect(await sent.catch(() => 'failed')).toBe(outcome);
  // Up to 249 milliseconds are by chance.
  expect(waits.map((wait) => Math.floor(wait / 250) * 250)).toEqual([500, 1000, 2000]);
});

it.each([{ name: 'AccessDenied' }, { name: 'NotImplemented', $metadata: { httpStatusCode: 501 } }])(
  'gives up at once on what does not pass: %j',
  async (refusal) => {
    let sent = 0;
    const refused = withS3CopyRetry(async () => {
      sent++;
      throw refusal;
    });
    await expect(refused).rejects.toEqual(refusal);
    // The same rejection would also come after four tries; only the count tells them apart.
    expect(sent).toBe(1);
  },
);
