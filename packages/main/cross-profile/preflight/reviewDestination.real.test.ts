/*
 * Runs reviewDestination against a test server with an SDK client and checks what it answers when
 * the destination cannot be read within its limits. The helper varies the number of keys, the time
 * left and the time per read; with its usual values min(12000, 30000 − 3000) gives 12 s in all.
 */
import { S3Client } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { requireTransfer } from '../request/transferRules.ts';
import { reviewDestination } from './reviewDestination.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'archive' } });
const client = new S3Client({ maxAttempts: 1 });

const review = (count: number, timeLeft = 30_000, perRead = 5000) =>
  reviewDestination(
    client,
    requireTransfer({
      operation: 'copy',
      strategy: 'auto',
      source: { accountId: 'ada', bucket: 'photos' },
      destination: { accountId: 'bob', bucket: 'archive' },
      keys: Array.from({ length: count }, (_, at) => `${at}`),
    }),
    { signal: new AbortController().signal, timeLeft },
    { concurrency: 2, perRead, overall: 12_000 },
  );

test('A review that cannot be made says what holds instead', async () => {
  // The time that is left is hardly ever a whole number.
  expect((await review(3, 9000.5)).check.status).toBe('pass');
  // Neither of the next two reviews may send a request: 1,001 keys are one over the limit, and
  // 2000 − 3000 leaves less than no time.
  aws.reset();
  expect((await review(1001)).check.detail).toMatch(/^More than 1,000 objects are selected/);
  expect((await review(3, 2000)).check.detail).toMatch(/time after reading 0 of 3 .* \(at most 12 s, 5 s/);
  expect(aws.requests()).toEqual([]);

  const end = aws.fault('HeadObject', { status: 403 });
  expect(await review(3)).toEqual({
    check: { status: 'warning', detail: expect.stringMatching(/^Destination objects could not be read/) },
  });
  end();
  // Each answer takes far longer than the 20 ms for one read.
  aws.fault('HeadObject', { delay: 60_000 });
  expect((await review(3, 30_000, 20)).check.detail).toMatch(/ran out of time after reading 0 of 3/);
});
