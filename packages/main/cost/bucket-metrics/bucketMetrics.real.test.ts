/*
 * Tests storage analysis, CloudWatch metrics and the configurations that count requests, through
 * the session's API against a local AWS. The bucket and its server are shared by the whole file,
 * so what one test stores stays for the next ones; only the session is new each time. Objects and
 * metrics are put there with plain SDK clients, past the code under test.
 */
import { CloudWatchClient, PutMetricDataCommand } from '@aws-sdk/client-cloudwatch';
import { PutObjectCommand, type PutObjectCommandInput } from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestCosts } from '../testCosts.ts';

const day = 86_400_000;
const photos = { bucketName: 'photos' };
const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
const aws = await startAwsForTests({ bucket: { Bucket: 'photos', CreateBucketConfiguration } });
let session: TestCosts;
beforeEach(() => {
  session = new TestCosts(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());
const put = (Key: string, Body: string, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body, ...more }));

// The two objects put without a storage class count as STANDARD with 3 + 1 = 4 bytes, the third
// adds 2 bytes of STANDARD_IA, 6 in all.
test('adds up a bucket by storage class, and says when there is more than it has counted', async () => {
  const analyze = (more = {}) => session.api.getBucketStorageAnalysis({ ...photos, ...more });
  // Needs the bucket to be still empty, so no earlier test may put objects into it.
  expect(await analyze()).toMatchObject({ totalObjects: 0, truncated: false, storageClasses: [] });
  await put('a/1', 'xxx');
  await put('a/2', 'xx', { StorageClass: 'STANDARD_IA' });
  await put('b', 'x');
  const ia = { storageClass: 'STANDARD_IA', objectCount: 1, totalSize: 2 };
  expect(await analyze()).toEqual({
    success: true,
    totalObjects: 3,
    totalSize: 6,
    truncated: false,
    scanLimit: 10_000,
    analyzedAt: expect.stringMatching(/^20.+Z$/),
    storageClasses: [{ storageClass: 'STANDARD', objectCount: 2, totalSize: 4 }, ia],
  });
  expect(await analyze({ prefix: 'a/' })).toMatchObject({ totalObjects: 2 });
  // Two of three objects are counted, so the result is truncated. A limit above the highest one is
  // lowered to 100,000 rather than refused, whereas zero, negative and fractional limits are
  // errors.
  expect(await analyze({ maxKeys: 2 })).toMatchObject({ totalObjects: 2, truncated: true, scanLimit: 2 });
  expect(await analyze({ maxKeys: 250_000 })).toMatchObject({ truncated: false, scanLimit: 100_000 });
  for (const maxKeys of [0, -5, 2.5])
    expect(await analyze({ maxKeys })).toMatchObject({ code: 'ValidationError' });
});

test('reads what CloudWatch has counted where the bucket is, the oldest first', async () => {
  const { endpoint, credentials } = aws;
  const cloudWatch = new CloudWatchClient({ endpoint, credentials, region: 'eu-west-1' });
  const Dimensions = [
    { Name: 'BucketName', Value: 'photos' },
    { Name: 'StorageType', Value: 'GlacierStorage' },
  ];
  // The newer figure is published first, so the expected order of 10 before 20 comes from the
  // timestamps and not from the order of arrival.
  for (const [age, Value] of [
    [1, 20],
    [3, 10],
  ] as const) {
    const Timestamp = new Date(Date.now() - age * day);
    const MetricData = [{ MetricName: 'BucketSizeBytes', Dimensions, Timestamp, Value }];
    await cloudWatch.send(new PutMetricDataCommand({ Namespace: 'AWS/S3', MetricData }));
  }
  // Wide enough to take in both figures, which are one and three days old.
  const startTime = new Date(Date.now() - 14 * day).toISOString();
  const range = { ...photos, startTime, endTime: new Date().toISOString() };
  const { getBucketCloudWatchMetrics: read } = session.api;
  const size = { ...range, metricName: 'BucketSizeBytes' } as const;
  expect(await read({ ...size, storageType: 'GlacierStorage' })).toMatchObject({
    datapoints: [{ average: 10 }, { average: 20 }],
  });
  // Having no figures is a success with an empty list, and the hint tells the user why there may
  // be none yet.
  const nothing = await read({ ...size, storageType: 'DeepArchiveStorage' });
  expect(nothing).toMatchObject({ datapoints: [], hint: expect.stringContaining('48 hours') });
});

// Stores one configuration without a filter and one for each kind of filter, and expects them back
// in the same order. Afterwards, invalid ones must be refused without changing what is stored.
test('keeps the configurations that count requests as they were chosen', async () => {
  const { api } = session;
  const all = async () => {
    const reply = await api.listBucketMetricsConfigurations(photos);
    return reply.success ? reply.configurations : reply;
  };
  const filters = [
    undefined,
    { prefix: 'api/' },
    { tag: { key: 'team', value: '' } },
    { accessPointArn: 'arn:aws:s3:eu-west-1:111122223333:accesspoint/web' },
  ];
  for (const [index, filter] of filters.entries())
    expect(await api.putBucketMetricsConfiguration({ ...photos, id: `m${index}`, filter })).toEqual({
      success: true,
    });
  // toEqual ignores undefined properties, so the first one matches whether its filter is undefined
  // or left out.
  expect(await all()).toEqual(filters.map((filter, index) => ({ id: `m${index}`, filter })));
  expect(await api.deleteBucketMetricsConfiguration({ ...photos, id: 'm0' })).toEqual({ success: true });
  expect(await all()).toHaveLength(3);

  // The default id is valid, so that a refusal is due to the filter alone. The loose type lets
  // malformed filters through the type check.
  const refused = (filter: object, id = 'new') =>
    api.putBucketMetricsConfiguration({ ...photos, id, filter });
  expect(await refused({ prefix: 'a' }, ' ')).toMatchObject({ code: 'ValidationError' });
  // No filter, two at once and a misspelled name. The last must not pass as a configuration
  // without a filter, which is valid and would count requests for the whole bucket.
  for (const filter of [{}, { prefix: 'a', tag: { key: 'a', value: '' } }, { prefx: 'a' }])
    expect(await refused(filter)).toMatchObject({ error: 'Choose exactly one metrics filter' });
  // A key of 129 and a value of 257 characters are each one over the limit; the third tag has no
  // value at all.
  for (const tag of [{ key: 'k'.repeat(129), value: '' }, { key: 'k', value: 'v'.repeat(257) }, { key: 'k' }])
    expect(await refused({ tag })).toMatchObject({ error: expect.stringContaining('1–128 characters') });
  // Still the three left after the deletion: none of the refused ones was stored.
  expect(await all()).toHaveLength(3);
  expect(await api.listBucketAnalyticsConfigurations(photos)).toEqual({ success: true, configurations: [] });
});

test('on a server of one’s own, metrics say that they need AWS, and nothing is asked', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  const range = { startTime: '2026-12-01', endTime: '2026-12-02' };
  const { api } = session;
  // The calls start together and are awaited one by one below. Reading and changing are refused
  // alike, and the empty request list shows that this happens before anything is sent.
  const asked = [
    api.getBucketCloudWatchMetrics({ ...photos, ...range, metricName: 'BucketSizeBytes' }),
    api.listBucketMetricsConfigurations(photos),
    api.putBucketMetricsConfiguration({ ...photos, id: 'all' }),
    api.deleteBucketMetricsConfiguration({ ...photos, id: 'all' }),
  ];
  for (const reply of asked) expect(await reply).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  expect(aws.requests()).toEqual([]);
});
