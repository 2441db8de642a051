/*
 * Drives the batch job requests of a session against the AWS of the tests, from the preview to the
 * end of a job. The usual path is to put a manifest, build a config around its ETag with jobOf,
 * and hand the config and Region that the preview answers to createBatchJob. The buckets are made
 * once and shared, while the jobs and the session start afresh for each test. Faults cut off
 * replies, refuse calls or replace the manifest between two requests.
 */
import { CreateBucketCommand, type CreateBucketCommandInput, PutObjectCommand } from '@aws-sdk/client-s3';
import {
  type BatchJobConfig,
  type BatchOperation,
  CSV_MANIFEST_FORMAT,
  INVENTORY_MANIFEST_FORMAT,
} from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { Answer } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { BatchJobs } from '../../../../test/support/batchJobs.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const batch = new BatchJobs();
/** Two million rows of 100 bytes, made when they are asked for. */
const huge: Answer = {
  match: { key: 'huge.csv' },
  // A range from 0 gets just its own bytes and a 206, and HEAD gets the full length without a
  // body. A row is 6 + 93 + 1 = 100 bytes, so 200e6 bytes are 2e6 rows.
  reply({ method, headers }) {
    const end = /^bytes=0-(\d+)$/.exec(headers.range ?? '')?.[1];
    const length = end ? Number(end) + 1 : 200e6;
    const body = method === 'HEAD' ? null : Buffer.alloc(length, `films,${'x'.repeat(93)}\n`);
    return new Response(body, {
      status: end ? 206 : 200,
      headers: { etag: '"huge"', 'content-length': String(length), 'x-amz-bucket-region': 'eu-west-1' },
    });
  },
};
const aws = await startAwsForTests({ answers: [...batch.answers, huge] });
let session: TestBucketSettings;

beforeAll(async () => {
  const homes = { films: 'eu-west-1', copies: 'ap-south-1', lists: 'us-east-1' } as const;
  for (const [Bucket, region] of Object.entries(homes)) {
    const bucket: CreateBucketCommandInput = { Bucket };
    // S3 doesn't take us-east-1 as a LocationConstraint; a bucket gets there by naming none.
    if (region !== 'us-east-1') bucket.CreateBucketConfiguration = { LocationConstraint: region };
    await aws.client().send(new CreateBucketCommand(bucket));
  }
});
beforeEach(() => {
  batch.jobs.splice(0);
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const rows = 'films,2026/summer%20party.mov\nfilms,a+b.mov\n';
const [bucket, manifest] = ['films', 'manifest.csv'];
const deleteTags = { type: 'S3DeleteObjectTagging' } as BatchOperation;

/** Puts a list into a bucket, and answers its ETag. */
async function put(Body: string | Buffer, place = { Bucket: bucket, Key: manifest }): Promise<string> {
  const { ETag = '' } = await aws.client().send(new PutObjectCommand({ ...place, Body }));
  return ETag;
}

/**
 * By default, a job that deletes the tags of what films/manifest.csv lists and writes no report,
 * so that a test states only what differs.
 */
const jobOf = (
  eTag: string,
  operation = deleteTags,
  objectArn = `arn:aws:s3:::${bucket}/${manifest}`,
): BatchJobConfig => ({
  roleArn: 'arn:aws:iam::123456789012:role/batch',
  manifest: { spec: { format: CSV_MANIFEST_FORMAT }, location: { objectArn, eTag } },
  operation,
  report: { enabled: false },
});

const preview = async (config: BatchJobConfig) => {
  const answer = await session.api.previewBatchJob({ config });
  if (!answer.success) throw new Error(answer.error);
  return answer;
};

test('a job is made where its objects are, once although each answer was lost, and confirmed and ended there', async () => {
  const { api } = session;
  const eTag = await put(rows);
  // The space and the W/ in front must not matter, nor the quotes: the ETag is compared, and later
  // sent, in its bare form.
  const { config, region, manifest, estimate } = await preview(jobOf(` W/${eTag}`));
  expect(region).toBe('eu-west-1');
  expect(manifest).toMatchObject({
    objects: 2,
    objectsEstimated: false,
    sampleKeys: ['2026/summer party.mov', 'a+b.mov'],
    sourceBucket: 'films',
  });
  // 0.25 for the job and 2 × 1 / 1e6 = 0.000002 for its objects; deleting tags is free.
  expect(estimate).toMatchObject({ objects: 2, operationUsd: 0, totalUsd: 0.250002 });

  // AWS makes the job but its answers get lost, so the first call fails. The second sends the same
  // config, with the clientRequestToken that the preview filled in, and must get the job that is
  // already there.
  aws.fault({ service: 's3-control', method: 'POST' }, { cutReplyAfter: 0, times: 3 });
  expect(await api.createBatchJob({ config, region })).toMatchObject({ success: false });
  const made = await api.createBatchJob({ config, region });
  const [job] = batch.jobs;
  const jobId = job!.id;
  expect(made).toEqual({ success: true, jobId });
  expect(batch.jobs).toMatchObject([{ region, status: 'Suspended' }]);
  expect(job!.body).toContain(`<ETag>${eTag.replaceAll('"', '')}</ETag>`);

  // Jobs belong to a Region: without one, the question doesn't go to eu-west-1 and finds none.
  expect(await api.listBatchJobs({})).toEqual({ success: true, jobs: [] });
  expect(await api.listBatchJobs({ region })).toMatchObject({
    jobs: [{ jobId, status: 'Suspended', operation: 'S3DeleteObjectTagging', priority: 10 }],
  });
  expect(await api.describeBatchJob({ region, jobId })).toMatchObject({
    job: {
      roleArn: config.roleArn,
      manifest: { location: { objectArn: 'arn:aws:s3:::films/manifest.csv' } },
      progressSummary: { totalNumberOfTasks: 3, numberOfTasksFailed: 0 },
    },
  });
  // AWS refuses the second try, as the first one was enough.
  aws.fault({ service: 's3-control', method: 'POST' }, { cutReplyAfter: 0, times: 1 });
  // The refusal of the second try makes changeJobStatus look the job up; it finds Active, which is
  // among what Ready leads to, and answers that as a success.
  const confirm = { region, jobId, requestedJobStatus: 'Ready' } as const;
  expect(await api.updateBatchJobStatus(confirm)).toEqual({ success: true, jobId, status: 'Active' });
  // With no answer lost, the same refusal has to come through as an error.
  expect(await api.updateBatchJobStatus(confirm)).toMatchObject({ code: 'JobStatusException' });
  const end = { region, jobId, requestedJobStatus: 'Cancelled', statusUpdateReason: 'Enough' } as const;
  expect(await api.updateBatchJobStatus(end)).toMatchObject({ status: 'Cancelled' });
  expect(batch.jobs).toMatchObject([{ status: 'Cancelled', reason: 'Enough' }]);
});

test('a copy is made in the Region of its target, and a report of S3 Inventory names its bucket', async () => {
  const eTag = await put(rows);
  const targetResource = 'arn:aws:s3:::copies';
  // The source lies in eu-west-1 and the target in ap-south-1; for a copy, the target decides.
  const copy = await preview(jobOf(eTag, { type: 'S3PutObjectCopy', targetResource }));
  expect(copy.region).toBe('ap-south-1');
  const lost = { type: 'S3PutObjectCopy', targetResource: 'arn:aws:s3:::nowhere' } as const;
  const error = 'The copies go to “nowhere”, which was not found: There is no bucket of this name.';
  expect(await session.api.previewBatchJob({ config: jobOf(eTag, lost) })).toMatchObject({ error });

  const files = [
    { key: 'data/1.csv.gz', size: 100 },
    { key: 'data/2.csv.gz', size: 250 },
  ];
  // The report lies in us-east-1, and yet its job belongs in eu-west-1, the home of the
  // sourceBucket that it names.
  const place = { Bucket: 'lists', Key: 'films/manifest.json' };
  const report = async (content: object) => {
    const job = jobOf(
      await put(JSON.stringify(content), place),
      deleteTags,
      'arn:aws:s3:::lists/films/manifest.json',
    );
    job.manifest.spec.format = INVENTORY_MANIFEST_FORMAT;
    return session.api.previewBatchJob({ config: job });
  };
  // An inventory tells of 2 files and 100 + 250 = 350 bytes, but not of the number of objects.
  // Only the fee of the job is known then, and the total stays null rather than too low.
  expect(await report({ sourceBucket: 'films', fileFormat: 'CSV', files })).toMatchObject({
    region: 'eu-west-1',
    manifest: {
      objects: null,
      inventoryFiles: 2,
      inventoryFilesBytes: 350,
      sampleKeys: files.map(({ key }) => key),
    },
    estimate: { jobUsd: 0.25, objectsUsd: null, totalUsd: null },
  });
  expect(await report({ sourceBucket: 'films', fileFormat: 'Parquet', files })).toMatchObject({
    error: "Couldn't read the manifest: Batch Operations needs a CSV inventory report; this one is Parquet.",
  });
});

test('a manifest that was replaced is refused, and so is one that is replaced while it is read', async () => {
  const old = await put(rows);
  const config = jobOf(old);
  const currentETag = (await put(`${rows}films,c\n`)).replaceAll('"', '');
  const refusal = await session.api.previewBatchJob({ config });
  expect(refusal).toMatchObject({ code: 'ManifestETagMismatch', currentETag });
  expect(refusal).toHaveProperty('error', expect.stringContaining(`current ETag is ${currentETag}, not `));
  // The ETag from HeadObject settles it before any content is fetched.
  expect(aws.requests('GetObject')).toEqual([]);

  // HeadObject still sees currentETag here, and the list is replaced just before it is read. It is
  // the IfMatch of GetObject that fails; without it, the rows of another list would be counted.
  aws.fault('GetObject', { meanwhile: () => put(rows), times: 1 });
  expect(await session.api.previewBatchJob({ config: jobOf(currentETag) })).toMatchObject({
    code: 'PreconditionFailed',
    error: 'The manifest changed while it was being read. Update the ETag and review again.',
  });
  const gone = jobOf(old, deleteTags, 'arn:aws:s3:::films/none.csv');
  expect(await session.api.previewBatchJob({ config: gone })).toMatchObject({
    error: expect.stringMatching(/^Couldn't read the manifest: ./),
  });
});

test('a manifest of 200 MB costs two requests and 1 MiB', async () => {
  const { manifest } = await preview(jobOf('huge', deleteTags, 'arn:aws:s3:::films/huge.csv'));
  // 1048576 bytes hold 10485 whole rows, which are 1048500 bytes; the 76 bytes after them are left
  // out. 10485 / 1048500 × 200e6 gives the 2e6 objects.
  expect(manifest).toMatchObject({ objects: 2e6, objectsEstimated: true, sizeBytes: 200e6 });
  expect(aws.requests({ bucket }).map(({ operation, headers }) => [operation, headers.range])).toEqual([
    ['HeadObject', undefined],
    ['GetObject', 'bytes=0-1048575'],
  ]);
});

test('every job is listed, page by page', async () => {
  const { config, region } = await preview(jobOf(await put(rows)));
  // Each job needs a token of its own, as the preview's config brings one and equal tokens mean
  // the same job. 21 is one more than a page holds.
  for (let index = 0; index < 21; index++)
    await session.api.createBatchJob({ region, config: { ...config, clientRequestToken: `job ${index}` } });
  const first = await session.api.listBatchJobs({ region });
  if (!first.success) throw new Error(first.error);
  expect(first.jobs).toHaveLength(20);
  const last = await session.api.listBatchJobs({ region, nextToken: first.nextToken });
  // The newest jobs come first, so the one made first is left for the second page.
  expect(last).toMatchObject({ jobs: [{ jobId: batch.jobs[0]!.id }], nextToken: undefined });
});

test('what is wrong with a job is told before anything is sent', async () => {
  const { config, region } = await preview(jobOf(await put(rows)));
  // Forgets the requests of the preview, so that the empty list below speaks of the faulty calls
  // alone.
  aws.reset();
  // A report that doesn't say whether it is enabled counts as enabled, and then it needs a bucket.
  const faulty = { ...config, report: {} };
  const error = 'Enabled completion reports require an S3 bucket ARN';
  expect(await session.api.createBatchJob({ region, config: faulty })).toEqual({
    success: false,
    error,
    code: 'InvalidRequest',
  });
  expect(await session.api.previewBatchJob({ config: faulty })).toMatchObject({ errors: [error] });
  expect(await session.api.createBatchJob({} as never)).toMatchObject({ success: false });
  expect(aws.requests()).toEqual([]);

  const [code, message] = ['AccessDenied', 'Not for you.'];
  aws.fault({ service: 's3-control' }, { status: 403, code, message });
  expect(await session.api.createBatchJob({ region, config })).toMatchObject({
    error: 'AccessDenied: Not for you.',
    code,
  });
  expect(await session.api.listBatchJobs({ region })).toMatchObject({ error: message, code });
});

test('the keys of a compatible server never come to AWS', async () => {
  const config = jobOf(await put(rows));
  // From here on the session is signed in to an endpoint of its own, and the five calls must be
  // refused without a single request.
  session.signIn(aws.credentials, aws.endpoint);
  const { api } = session;
  for (const answer of [
    api.listBatchJobs({}),
    api.describeBatchJob({ jobId: '1' }),
    api.previewBatchJob({ config }),
    api.createBatchJob({ config }),
    api.updateBatchJobStatus({ jobId: '1', requestedJobStatus: 'Ready' }),
  ])
    expect(await answer).toMatchObject({ success: false, code: 'UNSUPPORTED_ENDPOINT' });
  expect(aws.requests()).toEqual([]);
});
