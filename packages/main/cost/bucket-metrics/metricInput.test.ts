/*
 * Checks how a sparse query is filled in and which queries are refused, without any call to AWS.
 * The ask helper lays each case over one complete request-metric query for fourteen days, so a
 * case names only what differs, and the cast lets through values the type forbids.
 */
import type { MetricQuery } from '@corvane/bridge/cost/bucketMetrics.ts';
import { expect, test } from 'vitest';
import { toMetricInput } from './metricInput.ts';

const [startTime, endTime] = ['2026-12-01T00:00:00Z', '2026-12-15T00:00:00Z'];
const ask = (query: Partial<Record<keyof MetricQuery, unknown>>) =>
  toMetricInput({
    bucketName: 'photos',
    metricName: 'AllRequests',
    filterId: 'all',
    startTime,
    endTime,
    ...query,
  } as MetricQuery);

test('what is left out is what the metric usually has', () => {
  const named = { Name: 'BucketName', Value: 'photos' };
  expect(ask({})).toMatchObject({
    Dimensions: [named, { Name: 'FilterId', Value: 'all' }],
    Period: 3600,
    Statistics: ['Sum'],
  });
  expect(ask({ metricName: 'BucketSizeBytes' })).toMatchObject({
    Dimensions: [named, { Name: 'StorageType', Value: 'StandardStorage' }],
    Period: 86_400,
    Statistics: ['Average'],
  });
  expect(ask({ metricName: 'NumberOfObjects' }).Dimensions).toContainEqual({
    Name: 'StorageType',
    Value: 'AllStorageTypes',
  });
  // From 16 October to 15 December is 60 days, so at 3600 seconds there are 60 × 24 = 1440
  // datapoints: exactly the limit, and still accepted.
  const sixtyDays = { startTime: '2026-10-16T00:00:00Z', period: 3600 };
  expect(ask(sixtyDays).Period).toBe(3600);
});

// Each row spoils one thing. The name toString is inherited by every plain object, so it proves
// that metrics are looked up among own keys only. The last row starts an hour before the 60 days
// above, which makes 1441 datapoints.
test.each([
  [{ startTime: 'soon' }, 'Invalid startTime or endTime value'],
  [{ startTime: endTime }, 'startTime must be before endTime'],
  [{ metricName: undefined }, 'Unsupported S3 CloudWatch metric: missing'],
  [{ metricName: 'toString' }, 'Unsupported S3 CloudWatch metric: toString'],
  [
    { metricName: 'GetRequests', statistics: ['Average'] },
    'GetRequests does not support the Average statistic (valid: Sum)',
  ],
  [
    { metricName: 'NumberOfObjects', storageType: 'StandardStorage' },
    'NumberOfObjects is not published for storage type StandardStorage',
  ],
  [{ filterId: '  ' }, 'Choose a request metrics configuration (FilterId) to chart request metrics'],
  [{ period: 59 }, 'Period must be a whole number of minutes'],
  [{ period: 90 }, 'Period must be a whole number of minutes'],
  [
    { startTime: '2026-10-15T23:00:00Z' },
    'CloudWatch returns at most 1,440 datapoints per request; choose a longer period or a shorter range',
  ],
])('%j is refused', (query, error) => {
  expect(() => ask(query)).toThrow(error);
});
