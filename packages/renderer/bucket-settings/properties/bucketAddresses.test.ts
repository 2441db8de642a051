/*
 * Checks that the region alone decides the partition in a bucket's ARN and the host of its console
 * link, and that the name can be read back out of each ARN.
 */
import { expect, test } from 'vitest';
import { bucketArn, bucketConsoleUrl, nameInArn } from './bucketAddresses.ts';

test.each([
  ['eu-west-1', 'arn:aws:s3:::shop', 'https://console.aws.amazon.com/s3/buckets/shop?region=eu-west-1'],
  ['cn-north-1', 'arn:aws-cn:s3:::shop', 'https://console.amazonaws.cn/s3/buckets/shop?region=cn-north-1'],
  [
    'us-gov-west-1',
    'arn:aws-us-gov:s3:::shop',
    'https://console.amazonaws-us-gov.com/s3/buckets/shop?region=us-gov-west-1',
  ],
  ['us-iso-east-1', 'arn:aws-iso:s3:::shop', undefined],
])('a bucket in %s is %s', (region, arn, consoleUrl) => {
  // The last row expects an ARN but no link.
  expect([bucketArn('shop', region), bucketConsoleUrl('shop', region)]).toEqual([arn, consoleUrl]);
  expect(nameInArn(arn)).toBe('shop');
});
