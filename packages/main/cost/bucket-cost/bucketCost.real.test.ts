/*
 * Tests the bucket cost and Region requests through the session's API, against a local AWS that
 * records what it was asked. One server serves the whole file, while each test gets a fresh
 * signed-in session. Sizes come either from metrics that a test publishes or from `figures`, which
 * then answers for every storage type. Many tests also check the recorded requests, because where
 * a request went, or that none was sent, matters as much as the reply.
 */
import { CloudWatchClient, type MetricDatum, PutMetricDataCommand } from '@aws-sdk/client-cloudwatch';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestCosts } from '../testCosts.ts';

const hour = 3_600_000;
const film = { bucketName: 'film' };
let session: TestCosts;
/** What CloudWatch tells of every storage type; undefined lets the local AWS answer. */
let figures: { hoursAgo: number; Maximum: number }[] | undefined;

const CreateBucketConfiguration = { LocationConstraint: 'us-west-1' } as const;
const aws = await startAwsForTests({
  bucket: { Bucket: 'film', CreateBucketConfiguration },
  answers: [
    {
      match: { operation: 'HeadBucket', bucket: 'closed' },
      // S3 names the Region in this header even when it refuses access, so a 403 can still locate
      // the bucket.
      reply: () => new Response(null, { status: 403, headers: { 'x-amz-bucket-region': 'us-west-1' } }),
    },
    {
      // Evaluated anew for each request, so a test can switch `figures` on or change it midway. An
      // empty list still counts as an answer; only undefined lets the request through.
      match: ({ operation }) => figures !== undefined && operation === 'GetMetricStatistics',
      reply: () => {
        // The reply carries timestamps in seconds since the epoch, while Date.now() counts
        // milliseconds.
        const at = (hoursAgo: number) => (Date.now() - hoursAgo * hour) / 1000;
        const Datapoints = figures!.map(({ hoursAgo, ...size }) => ({ Timestamp: at(hoursAgo), ...size }));
        return Response.json({ Datapoints });
      },
    },
  ],
});
beforeEach(() => {
  figures = undefined;
  session = new TestCosts(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * CloudWatch requests are signed under the service name "monitoring".
 */
const metricRequests = () => aws.requests({ service: 'monitoring' });

/** Lets CloudWatch know a size in the bucket's Region. */
async function publish(StorageType: string, hoursAgo: number, size: Partial<MetricDatum>) {
  const { endpoint, credentials } = aws;
  const client = new CloudWatchClient({ endpoint, credentials, region: 'us-west-1' });
  const Dimensions = Object.entries({ BucketName: 'film', StorageType }).map(([Name, Value]) => ({
    Name,
    Value,
  }));
  const Timestamp = new Date(Date.now() - hoursAgo * hour);
  // The size is spread in so that a test can give either a plain Value or a whole StatisticValues
  // set.
  const MetricData = [{ MetricName: 'BucketSizeBytes', Dimensions, Timestamp, ...size }];
  await client.send(new PutMetricDataCommand({ Namespace: 'AWS/S3', MetricData }));
}

// 2 GB at 0.0138 make 0.0276 and 3 GB at 0.005 make 0.015, together 0.0426. The 5000 bytes of Deep
// Archive add about 0.000000005, which shows in the exact byte total but vanishes within the six
// digits compared for the cost.
test('prices the newest size of each storage type where the bucket is, the most expensive first', async () => {
  // Older but larger than the next one: the expected 3e9 shows that the newest figure counts,
  // neither the highest nor the sum.
  await publish('GlacierStorage', 60, { Value: 9e9 });
  await publish('GlacierStorage', 30, { Value: 3e9 });
  await publish('StandardIAStorage', 30, { Value: 2e9 });
  // A Maximum of 0 makes the estimate fall back to the average, here Sum / SampleCount = 5000.
  const onlyAverage = { SampleCount: 1, Sum: 5000, Minimum: 0, Maximum: 0 };
  await publish('DeepArchiveStorage', 30, { StatisticValues: onlyAverage });
  aws.reset();
  expect(await session.api.getBucketCost(film)).toEqual({
    success: true,
    cost: expect.closeTo(0.0426, 6),
    sizeBytes: 5_000_005_000,
    currency: 'USD',
    region: 'us-west-1',
    breakdown: [
      { storageType: 'StandardIAStorage', sizeBytes: 2e9, pricePerGB: 0.0138, cost: 0.0276 },
      { storageType: 'GlacierStorage', sizeBytes: 3e9, pricePerGB: 0.005, cost: 0.015 },
      { storageType: 'DeepArchiveStorage', sizeBytes: 5000, pricePerGB: 0.00099, cost: expect.any(Number) },
    ],
    estimatedAt: expect.any(String),
    metricStatus: 'fresh',
    metricLatestAt: expect.any(String),
    metricAgeHours: expect.any(Number),
  });
  expect(new Set(metricRequests().map(({ region }) => region))).toEqual(new Set(['us-west-1']));
});

// The newest figure decides even when it is 0: of 9 bytes 90 hours ago and 0 bytes 80 hours ago,
// the latter gives an empty bucket with an age of 80. Without any datapoint the cost is 0 as well,
// so only the metric status and the null age tell the two cases apart.
test('tells a bucket that is empty from one of which CloudWatch knows nothing yet', async () => {
  figures = [
    { hoursAgo: 90, Maximum: 9 },
    { hoursAgo: 80, Maximum: 0 },
  ];
  const nothing = { cost: 0, sizeBytes: 0, breakdown: [] };
  const empty = { ...nothing, metricStatus: 'stale', metricAgeHours: 80 };
  expect(await session.api.getBucketCost(film)).toMatchObject(empty);
  figures = [];
  const unknown = { ...nothing, metricStatus: 'missing', metricAgeHours: null, metricLatestAt: null };
  expect(await session.api.getBucketCost(film)).toMatchObject(unknown);
});

test('asks CloudWatch in no Region at all when nobody tells where the bucket is', async () => {
  // S3 also tells it to those who may not open the bucket.
  for (const bucketName of ['film', 'closed'])
    expect(await session.api.getBucketRegion({ bucketName })).toEqual({ success: true, region: 'us-west-1' });
  const missing = { success: false, error: 'There is no bucket of this name.', code: 'NotFound' };
  expect(await session.api.getBucketCost({ bucketName: 'music' })).toEqual(missing);
  session.signIn(aws.credentials);
  // Unlike the answer for "closed", this refusal is set up without a Region, so the lookup has
  // nothing to go by. Guessing one could read the metrics of the wrong Region and show a cost of
  // 0.
  aws.fault('HeadBucket', { status: 403 });
  const error = 'AWS did not tell in which Region the bucket is.';
  expect(await session.api.getBucketCost(film)).toMatchObject({ success: false, error });
  expect(await session.api.getBucketRegion(film)).toMatchObject({ success: false, error });
  expect(metricRequests()).toEqual([]);
});

// One size request among those sent together is refused, and the whole estimate fails with its
// code and message rather than leaving that storage type out of the sum. The first refusal rejects
// Promise.all without stopping the other requests, so their number is polled instead of read at
// once.
test('a size that may not be read is no size of 0', async () => {
  const [code, message] = ['AccessDenied', 'User ada may not perform cloudwatch:GetMetricStatistics.'];
  aws.fault({ service: 'monitoring' }, { after: 5, times: 1, status: 403, code, message });
  expect(await session.api.getBucketCost(film)).toEqual({ success: false, error: message, code });
  // The others still run.
  await expect.poll(metricRequests).toHaveLength(12);
});

// The estimate is refused before the bucket is even located, and the Region is answered without a
// request. The empty list at the end covers every service, not just CloudWatch.
test('the keys of a compatible server never come to AWS', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  expect(await session.api.getBucketCost(film)).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  expect(await session.api.getBucketRegion(film)).toEqual({ success: true, region: 'us-east-1' });
  await expect(session.clients.getCloudWatchClient('us-east-1')).rejects.toThrow('not available');
  expect(aws.requests()).toEqual([]);
});

// The sign-in changes while a request is under way. With s3 that falls into the Region lookup,
// before the handler checks the sign-in; with monitoring it comes after that check, when the sizes
// are already being read. In both cases the reply must be an error, and no request may carry the
// new key id.
test.each(['s3', 'monitoring'])('answers nobody else who signs in while %s is asked', async (service) => {
  const bob = { ...aws.credentials, accessKeyId: 'AKIABOB' };
  aws.fault({ service }, { times: 1, meanwhile: () => session.signIn(bob) });
  expect(await session.api.getBucketCost(film)).toMatchObject({ success: false, code: 'ConnectionChanged' });
  expect(aws.requests().filter(({ accessKeyId }) => accessKeyId === 'AKIABOB')).toEqual([]);
});
