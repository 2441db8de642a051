/*
 * Runs comparisons of prefixes through the program's API against an S3 server started for the
 * tests. Buckets and objects are made with a client of the server itself, while each comparison
 * goes through a session with its own credentials. The tests share that one server, so each
 * creates buckets under names of its own. They cover the rows and limits, keys that start with a
 * slash, and which host is asked.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestComparisons } from '../testComparisons.ts';

const aws = await startAwsForTests();
/**
 * The content is what follows the last slash of the key, so "photos/a" and "a" hold the same byte
 * and match across the buckets.
 */
const put = (region: string, Bucket: string, Key: string) =>
  aws.client({ region }).send(new PutObjectCommand({ Bucket, Key, Body: Key.replace(/.*\//, '') }));

test('compares buckets of two Regions by their listings alone', async () => {
  const [near, far] = ['us-east-1', 'eu-west-1'];
  await aws.client().send(new CreateBucketCommand({ Bucket: 'near' }));
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await aws
    .client({ region: far })
    .send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
  // "photos/" is the place itself and gets no row, while "photos/sub/" below it does. "photos2/no"
  // shows that the prefix "photos" stands for a folder, not for whatever begins with these
  // letters.
  for (const key of ['photos/', 'photos/a', 'photos/sub/', 'photos/sub/é', 'photos2/no'])
    await put(near, 'near', key);
  for (const key of ['a', 'b', 'sub/é']) await put(far, 'far', key);

  using session = new TestComparisons(aws.credentials);
  const compare = (maxObjects?: number, rightBucket = 'far', rightPrefix = '') =>
    session.api.tier4ComparePrefixes({
      leftBucket: ' near ',
      leftPrefix: 'photos',
      rightBucket,
      rightPrefix,
      maxObjects,
    });
  const reply = await compare();
  if (!reply.success) throw new Error(reply.error);
  expect(reply.rows.map(({ relativeKey, status }) => [relativeKey, status])).toEqual([
    ['a', 'match'],
    ['b', 'right-only'],
    ['sub/', 'left-only'],
    ['sub/é', 'match'],
  ]);
  expect(reply).toMatchObject({
    counts: { match: 2, 'left-only': 1, 'right-only': 1 },
    left: { count: 3, region: near, pages: 1, truncated: false },
    right: { count: 3, region: far, pages: 1, truncated: false },
    safeToApply: true,
  });
  expect(aws.requests().filter(({ method }) => method !== 'GET' && method !== 'HEAD')).toEqual([]);

  // Three objects under a limit of three are a full listing. A limit of 2.7 is cut to 2 and one of
  // -1 is raised to 1, and both then leave objects out, so the result is not safe to apply.
  expect(await compare(3)).toMatchObject({ safeToApply: true });
  expect(await compare(2.7)).toMatchObject({ left: { count: 2, truncated: true }, safeToApply: false });
  expect(await compare(-1)).toMatchObject({ right: { count: 1, truncated: true } });
  // "photos" on the left and "photos/" on the right come to the same place once the slash is
  // added.
  expect(await compare(1, 'near', 'photos/')).toMatchObject({
    error: 'Choose two different bucket locations to compare',
  });
  expect(await compare(1, ' ')).toMatchObject({ error: 'Both buckets are required' });
  expect(await compare(1, 'missing')).toMatchObject({ success: false, code: 'NoSuchBucket' });
});

test('a "/" at the start of keys leads to another place', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'slashes' }));
  await put('us-east-1', 'slashes', 'logs/here');
  await put('us-east-1', 'slashes', '/logs/there');
  using session = new TestComparisons(aws.credentials);
  // If the leading slash were dropped, both sides would be "logs/" and the comparison would be
  // refused.
  const pair = { leftBucket: 'slashes', leftPrefix: 'logs/', rightBucket: 'slashes', rightPrefix: '/logs/' };
  expect(await session.api.tier4ComparePrefixes(pair)).toMatchObject({
    rows: [
      { relativeKey: 'here', status: 'left-only' },
      { relativeKey: 'there', status: 'right-only' },
    ],
  });
});

test('asks nobody but the server that the user has signed in to', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'own' }));
  await put('us-east-1', 'own', 'a/1');
  // The same server under another host name, so that a request which went anywhere but to the
  // session's own endpoint would stand out.
  const endpoint = aws.endpoint.replace('127.0.0.1', 'localhost');
  using session = new TestComparisons(aws.credentials, endpoint);
  const pair = { leftBucket: 'own', leftPrefix: 'a', rightBucket: 'own', rightPrefix: 'b' };
  expect(await session.api.tier4ComparePrefixes(pair)).toMatchObject({ counts: { 'left-only': 1 } });
  const hosts = aws.requests().map(({ host }) => host);
  expect(new Set(hosts)).toEqual(new Set([new URL(endpoint).host]));
  session.signOut();
  expect(await session.api.tier4ComparePrefixes(pair)).toMatchObject({ error: 'No credentials' });
});
