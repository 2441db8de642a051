/*
 * Checks the wait that follows a change once it is sent, with fake timers and a client whose
 * `send` succeeds; its empty `config` selects the longer wait for AWS.
 */
import { DeleteBucketLifecycleCommand, type S3Client } from '@aws-sdk/client-s3';
import { beforeEach, expect, test, vi } from 'vitest';
import { replaceSetting } from './replaceSetting.ts';

const client = { config: {}, send: async () => {} } as unknown as S3Client;
const isMade = vi.fn(async () => false);
const change = (look?: () => Promise<void>) =>
  replaceSetting(() => client, new DeleteBucketLifecycleCommand({ Bucket: 'films' }), {
    isMade,
    look,
    told: 'lifecycle rules',
  });

beforeEach(() => {
  isMade.mockClear();
  vi.useFakeTimers();
  return () => void vi.useRealTimers();
});

test('a change that S3 has taken and does not tell is no success, and no refusal', async () => {
  // The expectation is attached before the timers run, or the rejection would go unhandled
  // meanwhile. Pauses of 0, 500, 1000, 2000 and 3000 ms make five looks.
  const outcome = expect(change()).rejects.toMatchObject({ code: 'NotToldYet' });
  await vi.runAllTimersAsync();
  await outcome;
  expect(isMade).toHaveBeenCalledTimes(5);
});

test('what S3 words otherwise than it was sent is not waited for', async () => {
  // A failing `look` ends the wait without an error, after the first `isMade`.
  const outcome = change(() => Promise.reject(new Error('These are other rules.')));
  await vi.runAllTimersAsync();
  await outcome;
  expect(isMade).toHaveBeenCalledOnce();
});
