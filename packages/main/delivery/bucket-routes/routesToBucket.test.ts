/*
 * Checks without any AWS how origins are matched with a bucket and how behaviors are matched with
 * origins, on summaries that hold just the fields in question.
 */
import type { DistributionSummary } from '@aws-sdk/client-cloudfront';
import { expect, test } from 'vitest';
import { routesToBucket } from './routesToBucket.ts';

/**
 * `more` is spread last, so it can replace the default behavior as well as add fields.
 */
const summary = (DomainName: string, more: object = {}) =>
  ({
    Id: 'E1',
    DomainName: 'd1.cloudfront.net',
    Origins: { Quantity: 1, Items: [{ Id: 'files', DomainName }] },
    DefaultCacheBehavior: { TargetOriginId: 'files' },
    ...more,
  }) as DistributionSummary;

// The dots in the bucket's name make it easy to split a host wrongly: “photos” is only its end,
// “my.photos.2026” only begins like it, and in the host with two “s3” parts the bucket is
// “my.photos.s3.eu-west-1”.
test.each([
  ['my.photos.s3.amazonaws.com', 'rest'],
  ['My.Photos.S3.eu-central-1.amazonaws.com', 'rest'],
  ['my.photos.s3.dualstack.us-gov-west-1.amazonaws.com', 'rest'],
  ['my.photos.s3-ap-southeast-2.amazonaws.com', 'rest'],
  ['my.photos.s3-external-1.amazonaws.com', 'rest'],
  ['my.photos.s3.cn-north-1.amazonaws.com.cn', 'rest'],
  ['my.photos.s3-website-eu-west-1.amazonaws.com', 'website'],
  ['my.photos.s3-website.eu-central-1.amazonaws.com', 'website'],
  ['photos.s3.amazonaws.com', undefined],
  ['my.photos.2026.s3.amazonaws.com', undefined],
  ['my.photos.s3.eu-west-1.s3.amazonaws.com', undefined],
  ['my.photos.s3.amazonaws.com.example.com', undefined],
  ['my.photos.example.com', undefined],
  ['my.photos', undefined],
])('behind the origin %s the bucket is: %s', (host, kind) => {
  const kinds = routesToBucket(summary(host), 'my.photos').map(({ originKind }) => originKind);
  expect(kinds).toEqual(kind ? [kind] : []);
});

test('requests for a group of origins come to each of them, and a distribution for tenants answers nobody', () => {
  const group = { Id: 'all', Members: { Quantity: 1, Items: [{ OriginId: 'files' }] } };
  // The default behavior names the group, not the origin “files”, which is reached only as its
  // member.
  const inGroup = {
    OriginGroups: { Quantity: 1, Items: [group] },
    DefaultCacheBehavior: { TargetOriginId: 'all' },
  };
  const host = 'photos.s3.amazonaws.com';
  expect(routesToBucket(summary(host, inGroup), 'photos')).toMatchObject([{ defaultTargetsOrigin: true }]);
  expect(routesToBucket(summary(host, { ConnectionMode: 'tenant-only' }), 'photos')).toEqual([]);
});
