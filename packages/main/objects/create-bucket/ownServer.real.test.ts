/*
 * Creates buckets on servers other than AWS, where a feature may be missing or answer in its own
 * way. Most tests use the shared server through its endpoint, which makes the session treat it as
 * compatible. The tests by Region start a server of their own and sign in there. What the user did
 * not ask for may be skipped, but what they did ask for must fail openly.
 */
import { GetPublicAccessBlockCommand } from '@aws-sdk/client-s3';
import type { NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startBenchServer } from '../../../../test/bench/s3Server.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBuckets } from '../testBuckets.ts';

const aws = await startAwsForTests({
  bucket: { Bucket: 'photos' },
  answers: [
    {
      match: { operation: 'GetBucketPolicy', bucket: 'other-words' },
      // This grants the same as the policy that was put, with the principal in an object and the
      // action and resource in lists. The check has to accept it, or the website test below fails.
      reply: () =>
        new Response(
          '{"Statement":[{"Effect":"Allow","Principal":{"AWS":["*"]},"Action":["s3:GetObject"],"Resource":["arn:aws:s3:::other-words/*"]}]}',
        ),
    },
    {
      match: { operation: 'CreateBucket', bucket: 'placeless' },
      // Refuses any request with a body, which is where a bucket's Region is named. Success
      // therefore needs a request without one.
      reply: (_, body) =>
        body
          ? new Response('<Error><Code>InvalidLocationConstraint</Code></Error>', { status: 400 })
          : new Response(),
    },
  ],
});
let session: TestBuckets;
beforeEach(() => {
  session = new TestBuckets(aws.credentials, aws.endpoint);
  session.dialogs = { showMessageBox: async () => ({ response: 1 }) };
});
afterEach(() => session[Symbol.dispose]());

/**
 * The Region is empty unless given, which is refused at AWS but must do here.
 */
const create = (bucketName: string, s3Options: NewBucketOptions = {}, region = '') =>
  session.api.createBucket({ bucketName, region, s3Options });
const skipped = expect.arrayContaining([{ name: 'publicAccessBlock', status: 'skipped' }]);

test.each(['garage', 'us-east-1', 'auto'])(
  'a bucket is made where the server is: in “%s”, and no other place is named',
  async (region) => {
    await using server = await startBenchServer({ region });
    session.signIn(server.credentials, server.endpoint);
    session.clients.setCurrentRegion(region);
    expect(await create('www.example.com')).toMatchObject({ success: true, stages: skipped });
    const [{ bodySize } = {}] = server.requests('CreateBucket');
    // Only “garage” is named in a body. For “us-east-1” and “auto” the request has to be empty.
    expect(bodySize === 0).toBe(region !== 'garage');
    expect(await create('www.example.com')).toMatchObject({ success: false, code: 'BucketAlreadyExists' });
    // The same answer that only skips the block of public access is a failure here, because
    // versioning was asked for.
    expect(await create('versions', { versioningEnabled: true })).toMatchObject({
      bucketCreated: true,
      code: 'NotImplemented',
    });
  },
);

test('a bucket is also made where the connection’s Region is only a word to sign with', async () => {
  expect(await create('placeless', {}, 'home')).toMatchObject({ success: true, bucketCreated: true });
});

test.each([403, 400])(
  'a bucket that the user has and cannot open is left as it is: status %i',
  async (status) => {
    // On such a server refuseTaken does not list the account's buckets, so a 403 passes it as
    // “closed”. The refusal has to come from a later step, before any setting is changed.
    aws.fault('HeadBucket', { status });
    const website = { staticWebsiteHosting: { enabled: true } };
    expect(await create('photos', website)).toMatchObject({ success: false, code: 'BucketAlreadyExists' });
    expect(aws.requests('PutBucketPolicy')).toEqual([]);
  },
);

test('a server that takes the block of public access for something else has none', async () => {
  // Without its query, the PUT reads as a request to create the bucket and the GET as one to list
  // it. Both can succeed although nothing was blocked.
  for (const operation of ['PutPublicAccessBlock', 'GetPublicAccessBlock'])
    aws.fault(operation, { ignoreQuery: true });
  expect(await create('letters')).toMatchObject({ success: true, stages: skipped });
});

test('public access is blocked, but not by what lets some servers refuse every upload', async () => {
  expect(await create('letters')).toMatchObject({ success: true });
  const { PublicAccessBlockConfiguration } = await aws
    .client()
    .send(new GetPublicAccessBlockCommand({ Bucket: 'letters' }));
  expect(PublicAccessBlockConfiguration).toEqual({
    BlockPublicAcls: false,
    IgnorePublicAcls: true,
    BlockPublicPolicy: true,
    RestrictPublicBuckets: true,
  });
});

test('who may not block public access is told so', async () => {
  // A 403 is no sign of a missing feature, so the stage must fail instead of being skipped.
  aws.fault('PutPublicAccessBlock', { status: 403, code: 'AccessDenied' });
  expect(await create('letters')).toMatchObject({ bucketCreated: true, code: 'AccessDenied' });
});

test('a website has no address at AWS, where a stranger may have one of that name', async () => {
  const reply = await create('other-words', { staticWebsiteHosting: { enabled: true } });
  expect(reply).toMatchObject({ success: true, bucketCreated: true });
  expect(reply).not.toHaveProperty('websiteUrl');
});

test('a server that has overlooked the lock cannot pass for one that keeps objects', async () => {
  aws.fault('GetObjectLockConfiguration', { status: 404, code: 'ObjectLockConfigurationNotFoundError' });
  expect(await create('letters', { objectLockEnabled: true })).toMatchObject({
    success: false,
    bucketCreated: true,
    code: 'ObjectLockConfigurationNotFoundError',
  });
});
