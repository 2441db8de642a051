/*
 * Follows a handler from a dry run to a deploy and then a backfill over 200 existing objects that
 * is cancelled halfway. The dry run may read from the bucket but must not change it, which the
 * recorded requests show. For the backfill, calls are held back until the user has stopped it, so
 * that it cannot finish first. The number of calls reported at the end must then equal the number
 * of objects the function has written.
 */
import { CreateBucketCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import { expect, it } from 'vitest';
import { type AwsRequest, startLocalAws } from '../aws/index.ts';
import { deployFromWindow } from '../support/deployFromWindow.ts';
import { launchApp } from '../support/launchApp.ts';
import { shoutingFunctions } from '../support/shoutingFunctions.ts';

it('a handler is tried with a real object, deployed, and sent older objects until the user stops that', async () => {
  await using aws = await startLocalAws();
  const { region } = aws;
  const s3 = aws.client();
  const Bucket = 'photos';
  await s3.send(new CreateBucketCommand({ Bucket }));
  const keys = Array.from({ length: 200 }, (_, index) => `my photos/${index}`);
  await Promise.all(keys.map((Key) => s3.send(new PutObjectCommand({ Bucket, Key, Body: `photo ${Key}` }))));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;

  await page.getByRole('button', { name: `Select bucket: ${Bucket}` }).waitFor();
  // Drops the record of the 201 requests that set up the bucket, or the check for writes below
  // would find them.
  aws.reset();
  const trial = await page.evaluate(
    ([handler, region]) =>
      api.lambdaBuilderSimulate({
        ...handler,
        payload: { Records: [{ s3: { bucket: { name: 'photos' }, object: { key: 'my+photos/7' } } }] },
        timeoutMs: 30_000,
        realObject: { bucketName: 'photos', key: 'my photos/7', region },
      }),
    [shoutingFunctions.TypeScript, region] as const,
  );
  expect(trial).toMatchObject({
    success: true,
    writes: [{ operation: 'PutObject', params: { Key: 'loud/my photos/7', Body: 'PHOTO MY PHOTOS/7' } }],
  });
  // The write is reported by the trial but never sent: apart from reads, nothing reached the AWS.
  expect(aws.requests(({ method }) => method !== 'GET' && method !== 'HEAD')).toEqual([]);

  const deployed = await deployFromWindow(page, {
    ...shoutingFunctions.TypeScript,
    functionName: 'shout',
    region,
    bucketName: Bucket,
    events: ['s3:ObjectCreated:*'],
    prefix: 'my photos/',
    outputPrefix: 'loud/',
  });
  expect(deployed).toMatchObject({ success: true });

  // From the hundredth on, calls wait until the user has stopped it.
  const isCall = ({ path }: AwsRequest) => path.endsWith('/invocations');
  const stopped = Promise.withResolvers<void>();
  aws.fault(isCall, { after: 100, delay: stopped.promise });
  // The handle keeps the array alive in the page, where the listener goes on adding to it. It is
  // registered before the backfill starts, so no early message is missed.
  const progress = await page.evaluateHandle(() => {
    const told: BackfillProgress[] = [];
    api.onLambdaBuilderBackfillProgress((each) => told.push(each));
    return told;
  });
  const backfill = { backfillId: 'backfill-1', functionName: 'shout', bucketName: Bucket, region };
  const started = await page.evaluate((backfill) => api.lambdaBuilderStartBackfill(backfill), {
    ...backfill,
    prefix: 'my photos/',
  });
  expect(started).toMatchObject({ success: true });
  await expect.poll(() => aws.requests(isCall).length).toBeGreaterThan(100);
  await page.evaluate((backfillId) => api.lambdaBuilderCancelBackfill({ backfillId }), backfill.backfillId);
  // Released after the cancel, since otherwise the remaining calls could all go through before it.
  stopped.resolve();
  // Every call takes a fresh copy of the array from the page, so polling sees messages that came
  // in later.
  const last = async () => (await progress.jsonValue()).at(-1);
  await expect.poll(last).toMatchObject({ phase: 'cancelled', failed: 0 });
  const { invoked } = (await last())!;
  expect(invoked).toBeLessThan(keys.length);

  const countWritten = async () => {
    const { KeyCount } = await s3.send(new ListObjectsV2Command({ Bucket, Prefix: 'loud/my photos/' }));
    return KeyCount;
  };
  // The objects are older than the function, so its trigger has not fired for them and each result
  // stems from the backfill. If 104 calls were reported, exactly 104 objects must appear, though
  // perhaps some time after the cancel.
  await expect.poll(countWritten, { timeout: 120_000 }).toBe(invoked);
});
