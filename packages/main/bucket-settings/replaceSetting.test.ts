/*
 * Checks the end of a change that the client sends without an error while each look still finds
 * the old state: a code of its own after five looks.
 */
import { DeleteBucketLifecycleCommand, type S3Client } from '@aws-sdk/client-s3';
import { expect, onTestFinished, test, vi } from 'vitest';
import { replaceSetting } from './replaceSetting.ts';

test('a change that S3 has taken and does not tell is no success, and no refusal', async () => {
  // The waits between the looks would otherwise pass in real time.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const client = { config: {}, send: async () => {} } as unknown as S3Client;
  const isMade = vi.fn(async () => false);
  const change = replaceSetting(() => client, new DeleteBucketLifecycleCommand({ Bucket: 'films' }), {
    isMade,
    told: 'lifecycle rules',
  });
  // Attached before the timers run, so that the rejection finds a handler when it comes.
  const outcome = expect(change).rejects.toMatchObject({ code: 'NotToldYet' });
  await vi.runAllTimersAsync();
  await outcome;
  expect(isMade).toHaveBeenCalledTimes(5);
});
