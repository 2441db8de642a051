import { CreateBucketCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { expect, it } from 'vitest';
import { type AwsRequest, startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';

const code = `import { GetObjectCommand, PutObjectCommand, S3Client } from '@aws-sdk/client-s3';

const s3 = new S3Client({});

export const handler = async (event: S3Event): Promise<string[]> => {
  const written: string[] = [];
  for (const { s3: { bucket, object } } of event.Records) {
    const Key = decodeURIComponent(object.key.replaceAll('+', ' '));
    const { Body } = await s3.send(new GetObjectCommand({ Bucket: bucket.name, Key }));
    const text = (await Body!.transformToString()).toUpperCase();
    await s3.send(new PutObjectCommand({ Bucket: bucket.name, Key: 'loud/' + Key, Body: text }));
    written.push(text);
  }
  return written;
};`;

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
  aws.reset();
  const trial = await page.evaluate(
    ([code, region]) =>
      api.lambdaBuilderSimulate({
        runtime: 'nodejs24.x',
        code,
        payload: { Records: [{ s3: { bucket: { name: 'photos' }, object: { key: 'my+photos/7' } } }] },
        timeoutMs: 30_000,
        realObject: { bucketName: 'photos', key: 'my photos/7', region },
      }),
    [code, region] as const,
  );
  expect(trial).toMatchObject({
    success: true,
    result: ['PHOTO MY PHOTOS/7'],
    writes: [{ operation: 'PutObject', params: { Key: 'loud/my photos/7' } }],
  });
  expect(aws.requests(({ method }) => method !== 'GET' && method !== 'HEAD')).toEqual([]);

  const params: DeployParams = {
    functionName: 'shout',
    region,
    runtime: 'nodejs24.x',
    handler: 'index.handler',
    code,
    bucketName: Bucket,
    events: ['s3:ObjectCreated:*'],
    prefix: 'my photos/',
    outputPrefix: 'loud/',
  };
  const deployed = await page.evaluate(async (params) => {
    const review = await api.lambdaBuilderPreflight(params);
    if (!review.success) return review;
    const { preflightToken } = review;
    return await api.lambdaBuilderDeployWorkflow({ ...params, preflightToken, deployId: 'deploy-1' });
  }, params);
  expect(deployed).toMatchObject({ success: true });

  // From the hundredth on, calls wait until the user has stopped it.
  const isCall = ({ path }: AwsRequest) => path.endsWith('/invocations');
  const stopped = Promise.withResolvers<void>();
  aws.fault(isCall, { after: 100, delay: stopped.promise });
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
  stopped.resolve();
  const last = async () => (await progress.jsonValue()).at(-1);
  await expect.poll(last).toMatchObject({ phase: 'cancelled', failed: 0 });
  const { invoked } = (await last())!;
  expect(invoked).toBeLessThan(keys.length);

  const countWritten = async () => {
    const { KeyCount } = await s3.send(new ListObjectsV2Command({ Bucket, Prefix: 'loud/my photos/' }));
    return KeyCount;
  };
  await expect.poll(countWritten, { timeout: 120_000 }).toBe(invoked);
});
