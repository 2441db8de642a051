/*
 * Checks the console address for one Region of each AWS partition with a known console, and that a
 * Region of another partition gets undefined instead of a guessed address.
 */
import { expect, test } from 'vitest';
import { bucketConsoleUrl } from './bucketConsoleUrl.ts';

test.each([
  ['eu-west-1', 'https://console.aws.amazon.com/s3/buckets/shop?region=eu-west-1'],
  ['cn-north-1', 'https://console.amazonaws.cn/s3/buckets/shop?region=cn-north-1'],
  [
    'us-gov-west-1',

    'https://console.amazonaws-us-gov.com/s3/buckets/shop?region=us-gov-west-1',
  ],
  ['us-iso-east-1', undefined],
])('the console of a bucket in %s is %s', (region, consoleUrl) => {
  expect(bucketConsoleUrl('shop', region)).toBe(consoleUrl);
});
