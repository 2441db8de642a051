/*
 * Makes links through the same requests as the window, against a test server, and opens one to see
 * that it works. A bucket in a Region of its own is set up once for all tests, and they share one
 * session. The second test feeds in one bad field at a time and compares the refusals.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestObjects } from '../testObjects.ts';

let session: TestObjects;
/**
 * Awaited at the top level, so that the server has its address and credentials before the hooks
 * use them.
 */
const aws = await startAwsForTests();
beforeAll(async () => {
  session = new TestObjects(aws.credentials);
  const region = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration: region }));
  await aws.client().send(new PutObjectCommand({ Bucket: 'far', Key: 'a', Body: 'content' }));
});
afterAll(() => session[Symbol.dispose]());

const object = { bucketName: 'far', key: 'a' };

test('makes a link that works, for a bucket of another Region too, and remembers it without the address', async () => {
  // Each field needs some tidying: the bucket name is trimmed, 90.5 seconds are rounded up to 91,
  // and the label loses its outer blanks and has its line break folded into one space.
  const link = await session.api.generatePresignedUrl({
    ...object,
    bucketName: ' far ',
    expiresInSeconds: 90.5,
    label: '  Acme \n legal  ',
  });
  if (!link.success) throw new Error(link.error);
  expect(await (await fetch(link.url)).text()).toBe('content');
  expect(new URL(link.url).searchParams.get('X-Amz-Expires')).toBe('91');
  // toEqual fails on any further field that has a value, so a record that held the link itself
  // would not pass.
  expect(link.share).toEqual({
    ...object,
    id: expect.any(String),
    label: 'Acme legal',
    createdAt: expect.any(String),
    expiresAt: expect.any(String),
    accountIdentifier: 'work',
  });
  expect(await session.api.sharesList(object)).toEqual({ success: true, shares: [link.share] });
});

const life = 'InvalidParameter_ExpiresInSeconds';
test.each([
  [{ bucketName: ' ' }, 'InvalidParameter_BucketName', 'Bucket name is required.'],
  [{ key: '' }, 'InvalidParameter_Key', 'Object key is required.'],
  [{ key: '..' }, 'InvalidParameter_Key', 'Browsers cannot open a link to an object named "..".'],
  [{ expiresInSeconds: 0 }, life, 'Expiration time must be a positive number of seconds.'],
  [{ expiresInSeconds: Number.NaN }, life, 'Expiration time must be a positive number of seconds.'],
  [{ expiresInSeconds: 604_801 }, life, 'Expiration time cannot exceed 604800 seconds (7 days).'],
])('refuses %j', async (fields, code, error) => {
  // The life is exactly the longest one allowed, so each row is refused for its own field alone.
  const request = { ...object, expiresInSeconds: 604_800, ...fields };
  expect(await session.api.generatePresignedUrl(request)).toEqual({ success: false, code, error });
});
