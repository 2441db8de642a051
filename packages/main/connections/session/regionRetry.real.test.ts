/*
 * Checks against a local AWS that a request refused for its Region is repeated in the right one,
 * and that a sender goes on there. The bucket `far` is made in eu-west-1 while each test starts
 * with a client in us-east-1, so real replies cause the redirects, except in the table test, whose
 * operation throws a prepared error. The recorded Regions tell where and how often was asked; they
 * are emptied after each test, while the bucket stays.
 */
import {
  CreateBucketCommand,
  GetObjectCommand,
  HeadBucketCommand,
  PutObjectCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { createS3RegionRetrySender, withS3RegionRetry } from './regionRetry.ts';

let aws: LocalAws;

beforeAll(async () => {
  aws = await startLocalAws();
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
  const region = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration: region }));
});

afterEach(() => aws.reset());

afterAll(async () => {
  vi.unstubAllEnvs();
  await aws.stop();
});

const clientFor = (region: string) => new S3Client({ region, credentials: aws.credentials });
const regions = () => aws.requests().map(({ region }) => region);

test('a task goes on in the Region that S3 has named, without repeating what was done', async () => {
  const sender = createS3RegionRetrySender(clientFor('us-east-1'), clientFor, () => {});
  await sender.send(new HeadBucketCommand({ Bucket: 'far' }));
  await sender.send(new PutObjectCommand({ Bucket: 'far', Key: 'note', Body: 'hello' }));
  const { Body } = await sender.send(new GetObjectCommand({ Bucket: 'far', Key: 'note' }));
  expect(await Body!.transformToString()).toBe('hello');
  expect(regions()).toEqual(['us-east-1', 'eu-west-1', 'eu-west-1', 'eu-west-1']);
});

test('a task ends when its session does, before a request and before it changes the Region', async () => {
  // The first check passes and leaves 0. The request then meets its redirect, and the second
  // check, which comes before the client for eu-west-1 is made, throws.
  let requestsLeft = 1;
  const sender = createS3RegionRetrySender(clientFor('us-east-1'), clientFor, () => {
    if (requestsLeft-- === 0) throw new Error('The profile has changed.');
  });
  const head = new HeadBucketCommand({ Bucket: 'far' });
  await expect(sender.send(head)).rejects.toThrow('The profile has changed.');
  // The check that threw has left -1, with which later ones would pass. From 0 the first check
  // throws, so no second request is recorded.
  requestsLeft = 0;
  await expect(sender.send(head)).rejects.toThrow('The profile has changed.');
  expect(regions()).toEqual(['us-east-1']);
});

test.each([
  ['a redirect to a Region with several inner words', { Region: 'US-GOV-WEST-1' }, 'us-gov-west-1'],
  ['a redirect to the same Region', { Region: 'us-east-1' }, undefined],
  ['a redirect to no Region', { Region: 'evil.example' }, undefined],
  ['another failure', { Region: 'eu-west-1', name: 'NoSuchKey' }, undefined],
])('%s', async (_, fields, retriedIn) => {
  // `fields` comes last, so a row with its own `name` replaces that of the redirect.
  const error = Object.assign(new Error('Refused'), { name: 'AuthorizationHeaderMalformed', ...fields });
  const run = withS3RegionRetry(clientFor('us-east-1'), clientFor, async (client) => {
    const region = await client.config.region();
    if (region === 'us-east-1') throw error;
    return region;
  });
  if (retriedIn) expect(await run).toBe(retriedIn);
  else await expect(run).rejects.toBe(error);
});

test('an S3-compatible endpoint keeps its Region', async () => {
  const { endpoint, credentials } = aws;
  const client = new S3Client({ region: 'us-east-1', endpoint, credentials });
  // With an `endpoint` of its own, the client's error is passed on without a look at the Region it
  // names.
  const head = withS3RegionRetry(client, clientFor, (any) =>
    any.send(new HeadBucketCommand({ Bucket: 'far' })),
  );
  await expect(head).rejects.toMatchObject({ $metadata: { httpStatusCode: 301 } });
  expect(regions()).toEqual(['us-east-1']);
});
