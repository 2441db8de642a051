/*
 * Checks the pure parts of the metrics settings without rendering: which access point ARNs are
 * accepted, how a draft becomes a filter, and how a value is written by unit and statistic.
 */
import { expect, test } from 'vitest';
import { formatMetricValue } from './metricChoices.ts';
import { ACCESS_POINT_ARN_PATTERN, emptyMetricsDraft, toMetricsFilter } from './metricsDraft.ts';

// The refused ones each break one rule: a name of two characters, one of 51, a capital letter, a
// hyphen at the end, an account of eleven digits, no region.
test.each([
  ['arn:aws:s3:us-east-1:111122223333:accesspoint/my-access-point', true],
  ['arn:aws-us-gov:s3:us-gov-west-1:111122223333:accesspoint/ab1', true],
  ['arn:aws:s3:us-east-1:111122223333:accesspoint/ab', false],
  [`arn:aws:s3:us-east-1:111122223333:accesspoint/${'a'.repeat(51)}`, false],
  ['arn:aws:s3:us-east-1:111122223333:accesspoint/Name', false],
  ['arn:aws:s3:us-east-1:111122223333:accesspoint/name-', false],
  ['arn:aws:s3:us-east-1:11112222333:accesspoint/name', false],
  ['arn:aws:s3::111122223333:accesspoint/name', false],
])('%s is an access point: %s', (arn, is) => expect(ACCESS_POINT_ARN_PATTERN.test(arn)).toBe(is));

test('an empty prefix stands for the whole bucket, and an empty value of a tag for itself', () => {
  expect(toMetricsFilter(emptyMetricsDraft)).toBeUndefined();
  const tagged = { ...emptyMetricsDraft, filterType: 'tag', tagKey: 'team' } as const;
  expect(toMetricsFilter(tagged)).toEqual({ tag: { key: 'team', value: '' } });
});

// The first row pairs bytes with a sample count to show that the statistic outranks the unit. The
// texts expect a comma between thousands and a point before decimals.
test.each([
  [1234.6, 'bytes', 'SampleCount', '1,235'],
  [1536, 'bytes', 'Sum', '1.50 KB'],
  [12.345, 'milliseconds', 'Average', '12.3 ms'],
  [2.4, 'count', 'Sum', '2'],
  [0.123456, 'count', 'Average', '0.1235'],
] as const)('%s %s by %s reads %s', (value, unit, statistic, text) =>
  expect(formatMetricValue(value, unit, statistic)).toBe(text),
);
