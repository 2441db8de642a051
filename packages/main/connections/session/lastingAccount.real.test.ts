/*
 * Runs lasting clients of saved accounts against a test server for AWS. Tests change `saved` while
 * a request is waiting or between two requests, then compare what the server received and what
 * `onWaiting` was told. `open` ties the clients of a test to one `stop` signal and one `told`
 * list, which are made anew before each test, as are the bucket and the accounts. The last tests
 * stream content and check how often a stream was opened and that it was closed.
 */
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import {
  AbortMultipartUploadCommand,
  CopyObjectCommand,
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { testAccounts } from '../../testing/testAccounts.ts';
import type { LastingAccount } from './accountClients.ts';
import type { LastingClient } from './lastingRequests.ts';

const Bucket = 'films';
const account = '111122223333';
const expired = { accessKeyId: 'ASIAEXPIRED', secretAccessKey: 'secret', expiration: new Date(0), account };
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret', account };
const renewed = { accessKeyId: 'ASIARENEWED', secretAccessKey: 'secret', account };
const aws = await startAwsForTests({ accessKeys: [expired, ada, renewed] });

const forNetwork = 'Waiting for the network…';
const forSignIn = 'Waiting for you to sign in to “ada” again…';

/**
 * The accounts look into this object while requests are sent, so assigning to `saved.ada` in a
 * test acts as a new sign-in, with no need to open the client again.
 */
let saved: Parameters<typeof testAccounts>[0];
let accounts: ReturnType<typeof testAccounts>['accountClients'];
let stop: AbortController;
let told: (string | undefined)[];
let opened: LastingClient[];

beforeEach(async () => {
  await aws.erase();
  // The bucket lies in eu-west-1, so a client opened for another Region is redirected on its way
  // to it; the last test counts on that.
  const region = { LocationConstraint: 'eu-west-1' } as const;
  const owner = aws.client({ credentials: ada });
  await owner.send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration: region }));
  saved = { ada, server: { ...ada, endpointUrl: aws.endpoint, region: 'eu-west-1' } };
  accounts = testAccounts(saved).accountClients;
  stop = new AbortController();
  told = [];
  opened = [];
});
afterEach(() => {
  for (const client of opened) client.destroy();
});

async function open(side: Partial<LastingAccount> = {}): Promise<LastingClient> {
  const work = { signal: stop.signal, onWaiting: (reason?: string) => void told.push(reason) };
  const client = await accounts.createLastingClient({ accountId: 'ada', ...side }, work);
  opened.push(client);
  return client;
}
const look = (client: S3Client) => client.send(new ListObjectsV2Command({ Bucket }));
const untilTold = (reason: string) => expect.poll(() => told.at(-1)).toBe(reason);
const keysUsed = () => aws.requests().map(({ accessKeyId }) => accessKeyId);

test('is a client like any other, whose requests take up changed keys', async () => {
  const client = await open({ region: 'eu-west-1' });
  expect(client).toBeInstanceOf(S3Client);
  expect(await client.config.region()).toBe('eu-west-1');
  await look(client);
  saved.ada = renewed;
  await look(client);
  expect(keysUsed()).toEqual([ada, renewed].map(({ accessKeyId }) => accessKeyId));
  expect(told).toEqual([]);
});

test('tells whose keys have expired, asks once with them, and goes on with the next ones', async () => {
  saved.ada = expired;
  const client = await open({ region: 'eu-west-1' });
  const looking = look(client);
  await untilTold(forSignIn);
  const second = look(client);
  saved.ada = renewed;
  await Promise.all([looking, second]);
  // The refusal marks the client as expired, so the second look waits without being sent: one
  // request with the old keys, then one for each look with the new.
  expect(keysUsed()).toEqual([expired, renewed, renewed].map(({ accessKeyId }) => accessKeyId));
  expect(told).toEqual([forSignIn, undefined]);
});

test('waits for an account whose keys cannot be read until the user has signed in', async () => {
  saved.ada = { accessKeyId: 'AKIAADA', secretAccessKey: '' };
  const looking = look(await open());
  await untilTold(forSignIn);
  saved.ada = ada;
  await looking;
});

test.each<[string, () => void, object]>([
  ['was removed', () => void delete saved.ada, { message: expect.stringContaining('was not found') }],
  [
    'belongs to another server',
    () => void Object.assign(saved, { ada: saved.server }),
    { code: 'ConnectionChanged' },
  ],
])('fails once the account %s, also while it waits', async (_, change, failure) => {
  const client = await open();
  await look(client);
  // Drops the record of the successful look, whose keys would otherwise show up in `keysUsed`
  // below.
  aws.reset();
  saved.ada = expired;
  const failing = expect(look(client)).rejects.toMatchObject(failure);
  await untilTold(forSignIn);
  change();
  await failing;
  await expect(look(client)).rejects.toMatchObject(failure);
  expect(new Set(keysUsed())).toEqual(new Set([expired.accessKeyId]));
});

test('is ended by its signal, but still ends an upload', async () => {
  const client = await open();
  const { UploadId } = await client.send(new CreateMultipartUploadCommand({ Bucket, Key: 'film' }));
  const reason = new Error('Paused');
  stop.abort(reason);
  await expect(look(client)).rejects.toBe(reason);
  // A command from `sendMade` does not count as ending anything, whatever it is, so an aborted
  // signal stops it.
  await expect(client.sendMade(async () => new ListObjectsV2Command({ Bucket }))).rejects.toBe(reason);
  await client.send(new AbortMultipartUploadCommand({ Bucket, Key: 'film', UploadId }));
});

test('names the expected owners in each request, at AWS only', async () => {
  const owners = { expectedBucketOwner: account, expectedSourceOwner: account };
  for (const accountId of ['ada', 'server']) {
    const client = await open({ accountId, region: 'eu-west-1', ...owners });
    await client.send(new PutObjectCommand({ Bucket, Key: 'film', Body: 'text' }));
    await client.send(new CopyObjectCommand({ Bucket, Key: 'copy', CopySource: `${Bucket}/film` }));
  }
  const named = aws
    .requests()
    .map(({ headers }) =>
      ['x-amz-expected-bucket-owner', 'x-amz-source-expected-bucket-owner'].filter((name) => headers[name]),
    );
  // In order: the upload and the copy by `ada`, then the same by `server`. An upload has no source
  // bucket, hence 1 and 2.
  expect(named.map(({ length }) => length)).toEqual([1, 2, 0, 0]);
});

/**
 * 25 characters times 40,000 make 1,000,000 bytes, so a cut after 300,000 falls in the middle of
 * the stream. Since the text is plain ASCII, its length also serves as `ContentLength`.
 */
const content = 'A film of many pictures. '.repeat(40_000);

/** Streams an object from one side to the other, as often as a try fails in passing. */
async function relay(source: LastingClient, destination: LastingClient): Promise<Readable[]> {
  const streams: Readable[] = [];
  // The retry encloses `sendMade`, so each try fetches the object anew: a stream that was read in
  // part can't be sent again.
  await withS3CopyRetry(() =>
    destination.sendMade(async () => {
      const { Body, ContentLength } = await source.send(new GetObjectCommand({ Bucket, Key: 'film' }));
      streams.push(Body as Readable);
      return new PutObjectCommand({ Bucket, Key: 'copy', Body: Body!, ContentLength });
    }),
  );
  return streams;
}

test.each<[string, number, () => unknown]>([
  ['the source breaks off', 2, () => aws.fault('GetObject', { cutReplyAfter: 300_000, times: 1 })],
  ['the destination breaks off', 2, () => aws.fault('PutObject', { cutRequestAfter: 300_000, times: 1 })],
  ['the destination is busy', 2, () => aws.fault('PutObject', { status: 503, code: 'SlowDown', times: 1 })],
  ['nothing fails', 1, () => {}],
])('content that streams arrives whole when %s, and nothing stays open', async (_, tries, fail) => {
  for (const accountId of ['ada', 'server']) {
    const [source, destination] = [await open({ accountId }), await open({ accountId: 'ada' })];
    await source.send(new PutObjectCommand({ Bucket, Key: 'film', Body: content }));
    // Lets the destination find the bucket's Region first. A redirect of the streamed upload would
    // ask for another stream and spoil the count of tries.
    await destination.send(new HeadObjectCommand({ Bucket, Key: 'film' }));
    // Only now, since a fault with `times: 1` for PutObject would be used up by the upload above.
    fail();
    const streams = await relay(source, destination);
    expect(streams).toHaveLength(tries);
    expect(streams.every(({ destroyed }) => destroyed)).toBe(true);
    const { Body } = await source.send(new GetObjectCommand({ Bucket, Key: 'copy' }));
    expect(await text(Body as Readable)).toBe(content);
  }
});

test('opens a stream only once it can be sent: after the waits, and again for the Region of the bucket', async () => {
  saved.ada = expired;
  const client = await open({ region: 'us-west-2' });
  const made: Readable[] = [];
  const sending = client.sendMade(async () => {
    const Body = Readable.from([content]);
    made.push(Body);
    return new PutObjectCommand({ Bucket, Key: 'film', Body, ContentLength: content.length });
  });
  await untilTold(forSignIn);
  // The next command isn't made before there are usable keys, so the wait holds no further stream
  // open.
  expect(made).toHaveLength(1);
  // The network goes before the new keys come; the other way round, the request could be sent
  // without ever waiting for the network.
  const connect = await aws.disconnect();
  saved.ada = renewed;
  await untilTold(forNetwork);
  await connect();
  await sending;
  expect(made.every(({ destroyed }) => destroyed)).toBe(true);
  // Tries without a network never reach the server. The rest are the refusal of the expired keys,
  // the redirect and the upload in the right Region.
  expect(aws.requests('PutObject').map(({ region, status }) => `${region} ${status}`)).toEqual([
    'us-west-2 400',
    'us-west-2 301',
    'eu-west-1 200',
  ]);
});
