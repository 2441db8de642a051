/*
 * Runs a lasting client of the signed-in user against a test server for AWS, and checks when it
 * waits, goes on or fails as keys expire, the network goes or somebody else signs in. `begin` sets
 * the session, the stop signal, the told reasons and the client together. The helpers read these
 * when called, so a test that wants other keys calls it again before its first request.
 */
import {
  AbortMultipartUploadCommand,
  CreateMultipartUploadCommand,
  HeadBucketCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestSession } from '../../testing/testSession.ts';
import { lastingClient } from './lastingClient.ts';

const Bucket = 'films';
const expired = { accessKeyId: 'ASIAEXPIRED', secretAccessKey: 'secret', expiration: new Date(0) };
const renewed = { accessKeyId: 'ASIARENEWED', secretAccessKey: 'secret' };
const aws = await startAwsForTests({ bucket: { Bucket }, accessKeys: [expired, renewed] });

const forNetwork = 'Waiting for the network…';
const forSignIn = 'Waiting for you to sign in again…';
const isChanged = { code: 'ConnectionChanged' };

let session: TestSession;
let stop: AbortController;
/** What the user was told. */
let told: (string | undefined)[];
let client: S3Client;

/** Begins work for who signs in with these keys. */
function begin(keys: typeof renewed = aws.credentials): void {
  session = new TestSession(keys);
  stop = new AbortController();
  told = [];
  client = lastingClient(session, { signal: stop.signal, onWaiting: (reason) => told.push(reason) });
}
beforeEach(() => begin());
afterEach(() => session[Symbol.dispose]());

const look = () => client.send(new ListObjectsV2Command({ Bucket }));
const untilTold = (reason: string) => expect.poll(() => told.at(-1)).toBe(reason);
const keysUsed = () => aws.requests().map(({ accessKeyId }) => accessKeyId);

test('is a client like any other, whose requests take up renewed keys', async () => {
  expect(client).toBeInstanceOf(S3Client);
  expect(await client.config.region()).toBe('us-east-1');
  await look();
  session.renew(renewed);
  await look();
  expect(keysUsed()).toEqual([aws.credentials.accessKeyId, renewed.accessKeyId]);
  expect(told).toEqual([]);
});

test('asks only once with keys that have expired, and goes on with the next ones', async () => {
  begin(expired);
  const first = look();
  await untilTold(forSignIn);
  const second = look();
  // `renew` keeps the owner, so the held client stays valid and now hands out an S3 client that is
  // not marked as expired.
  session.renew(renewed);
  await Promise.all([first, second]);
  expect(keysUsed()).toEqual([expired, renewed, renewed].map(({ accessKeyId }) => accessKeyId));
  expect(told).toEqual([forSignIn, undefined]);
});

test('tells its settings also while the keys have expired', async () => {
  const credentials = { ...aws.credentials, region: 'us-east-1' };
  // The expiry is known here without asking the server, so `hold` fails with an expired sign-in,
  // and the settings come from a client made for the current Region instead.
  session.clients.setCredentials(credentials, 'accessKey', 'work', Date.now() - 1);
  expect(await client.config.region()).toBe('us-east-1');
  const looking = look();
  await untilTold(forSignIn);
  session.renew(aws.credentials);
  await looking;
});

test('knows expired keys also by a refusal without words', async () => {
  begin(expired);
  // The answer to a HEAD has no body and thus no error code. The client lists one object to learn
  // the reason, and that refusal names the expired keys.
  const looking = client.send(new HeadBucketCommand({ Bucket }));
  await untilTold(forSignIn);
  session.renew(renewed);
  await looking;
});

test('tells refused keys from objects that are forbidden, without a question for each of these', async () => {
  const head = () => client.send(new HeadObjectCommand({ Bucket, Key: 'film' }));
  const arrived = Promise.withResolvers<void>();
  // The replies are held back until all five requests have arrived. So the first look for the
  // reason begins after each of them was sent, and the others share it.
  const endFault = aws.fault('HeadObject', { status: 403, code: 'AccessDenied', delay: arrived.promise });
  const forbidden = Array.from({ length: 5 }, () =>
    expect(head()).rejects.toMatchObject({ name: 'Unknown' }),
  );
  await expect.poll(() => aws.requests('HeadObject')).toHaveLength(5);
  arrived.resolve();
  await Promise.all(forbidden);
  expect(aws.requests('ListObjectsV2')).toHaveLength(1);
  endFault();
  // The server doesn't know these keys, so the look is refused too, and its error replaces the
  // bare one. They are not expired, so nothing waits.
  begin({ accessKeyId: 'AKIADELETED', secretAccessKey: 'secret' });
  await expect(head()).rejects.toMatchObject({ name: 'InvalidAccessKeyId' });
});

test('has keys renewed that have expired, as soon as there is a network', async () => {
  const { clients } = session;
  clients.setCredentials({ ...expired, region: 'us-east-1' }, 'accessKey', 'work', Date.now());
  let isOnline = false;
  clients.setRefreshCallback(async () => {
    // A network error from the renewal is passed on and retried, while another failure would lead
    // to the wait for a sign-in.
    if (!isOnline) throw Object.assign(new Error('No portal'), { code: 'ENOTFOUND' });
    session.renew(renewed);
  });
  const looking = look();
  await untilTold(forNetwork);
  isOnline = true;
  await looking;
  expect(keysUsed()).toEqual([renewed.accessKeyId]);
  expect(told).toEqual([forNetwork, undefined]);
});

test('waits for the network, and tells how often a request was sent', async () => {
  const connect = await aws.disconnect();
  const putting = client.send(
    new PutObjectCommand({ Bucket, Key: 'film', Body: 'text', IfMatch: '"other"' }),
  );
  const failing = expect(putting).rejects.toMatchObject({ name: 'NoSuchKey' });
  await untilTold(forNetwork);
  await connect();
  await failing;
  const { $metadata } = await putting.catch((error) => error);
  expect($metadata).toMatchObject({ httpStatusCode: 404 });
  // The AWS client makes three attempts by default for one send. More than three shows that the
  // tries made while offline are added up.
  expect($metadata.attempts).toBeGreaterThan(3);
  expect(told).toEqual([forNetwork, undefined]);
});

// The functions read `session` when they run, so they reach the one that `begin(expired)` has
// made.
test.each([
  ['somebody else signs in', () => session.signIn(renewed)],
  ['the user signs out', () => session.signOut()],
])('speaks for nobody else when %s, also after a wait', async (_, leave) => {
  begin(expired);
  const looking = look();
  const failing = expect(looking).rejects.toMatchObject(isChanged);
  await untilTold(forSignIn);
  leave();
  await failing;
  await expect(look()).rejects.toMatchObject(isChanged);
  // Nothing more reaches the server, because the owner is checked before a client is handed out.
  expect(keysUsed()).toEqual([expired.accessKeyId]);
});

test('stops what waits and what is under way, but still ends an upload', async () => {
  const { UploadId } = await client.send(new CreateMultipartUploadCommand({ Bucket, Key: 'film' }));
  const held = Promise.withResolvers<void>();
  // Holds the reply back, so that the abort meets a request that the server already has.
  aws.fault('ListObjectsV2', { delay: held.promise });
  const reason = new Error('Paused');
  const slow = expect(look()).rejects.toBe(reason);
  await expect.poll(() => aws.requests('ListObjectsV2')).toHaveLength(1);
  stop.abort(reason);
  await slow;
  held.resolve();
  await expect(look()).rejects.toBe(reason);
  await client.send(new AbortMultipartUploadCommand({ Bucket, Key: 'film', UploadId }));
  expect(aws.requests('ListObjectsV2')).toHaveLength(1);
  // Asks with another client, because the one under test has been stopped.
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  expect(Uploads).toEqual([]);
});

test.each([
  ['the network', forNetwork],
  ['a new sign-in', forSignIn],
])('stops while it waits for %s', async (_, reason) => {
  const connect = reason === forNetwork ? await aws.disconnect() : undefined;
  begin(expired);
  const failing = expect(look()).rejects.toMatchObject({ name: 'AbortError' });
  await untilTold(reason);
  stop.abort();
  await failing;
  // The server is shared by the tests of this file, so the network has to come back.
  await connect?.();
});

test('one request can be stopped alone', async () => {
  begin(expired);
  const own = new AbortController();
  const command = new ListObjectsV2Command({ Bucket });
  const failing = expect(client.send(command, { abortSignal: own.signal })).rejects.toMatchObject({
    name: 'AbortError',
  });
  await untilTold(forSignIn);
  const other = look();
  // The signal of the work stays untouched, so `other` waits on and gets the renewed keys.
  own.abort();
  await failing;
  session.renew(renewed);
  await other;
});
