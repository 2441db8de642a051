/*
 * Drives the bucket listing and key search over saved accounts through a session's API, against
 * servers that run for the whole file: one from startAwsForTests, a bench server, and a bare
 * socket server that accepts connections but writes nothing back. The buckets are filled once,
 * while the saved accounts, the session and its AccountClients are built anew before each test.
 * The tests read their accounts by id through the session's saved store, so a name that is not in
 * the list counts as unknown.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { CreateBucketCommand, PutObjectCommand, S3Client } from '@aws-sdk/client-s3';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { allAccountsRequests } from '@corvane/bridge/objects/allAccounts.ts';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type BenchServer, startBenchServer } from '../../../../test/bench/s3Server.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { AccountClients } from '../../connections/index.ts';
import { TestBuckets } from '../testBuckets.ts';
import { registerAllAccounts } from './registerAllAccounts.ts';
import type { SearchLocalIndex } from './searchBucket.ts';

/**
 * The accounts "ada" and "silent" both use these keys; the session signs in with aws.credentials
 * instead.
 */
const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', account: '111122223333' };
const aws = await startAwsForTests({ accessKeys: [ada] });
let nas: BenchServer;
/** Takes every request and answers none. */
let silent: Server;
/**
 * Filled before each test and read at call time by getStoredAccount and listStoredAccounts.
 */
let accounts: SavedAccount[];
let session: TestBuckets;

beforeAll(async () => {
  const client = aws.client({ credentials: ada });
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await client.send(new CreateBucketCommand({ Bucket: 'far', CreateBucketConfiguration }));
  await client.send(new CreateBucketCommand({ Bucket: 'near' }));
  // Made with the default client, not with Ada's keys. The lists expected for Ada hold only "far"
  // and "near", so this bucket would show up there if a listing used the wrong credentials.
  await aws.client().send(new CreateBucketCommand({ Bucket: 'of-the-session' }));
  const farAway = aws.client({ credentials: ada, region: 'eu-west-1' });
  for (const Key of ['Annual REPORT.pdf', 'notes.pdf'])
    await farAway.send(new PutObjectCommand({ Bucket: 'far', Key, Body: 'text' }));
  // "near" also exists at AWS, which shows whether an index answer is wrongly used for another
  // server. "all" and "more" sit on either side of the default limit of 10,000 objects looked at
  // per bucket.
  nas = await startBenchServer({
    region: 'garage',
    buckets: { near: { 'line\nbreak of a report': 'one' }, all: { 'a/': 10_000 }, more: { 'a/': 10_001 } },
  });
  // Port 0 lets the system choose a free port, which the "silent" account reads back from
  // address().
  silent = createServer().listen(0, '127.0.0.1');
  // The address is null until the server listens, and beforeEach needs its port.
  await once(silent, 'listening');
});
afterAll(async () => {
  // Only stops new connections; the tests that open one wait for its close themselves.
  silent.close();
  await nas.stop();
});

beforeEach(() => {
  const keysOf = ({ accessKeyId, secretAccessKey }: typeof nas.credentials) => ({
    authMethod: 'accessKey' as const,
    accessKeyId,
    secretAccessKey,
  });
  // One account for each outcome: "ada" has no region and is reported with us-east-1, "nas" has
  // its own endpoint, "silent" never answers, "locked" lacks a secret key and, having an empty
  // label, goes by its id, and "portal" needs an SSO sign-in.
  accounts = [
    { id: 'ada', label: 'Ada', ...keysOf(ada) },
    { id: 'nas', label: 'NAS', ...keysOf(nas.credentials), region: 'garage', endpointUrl: nas.endpoint },
    {
      id: 'silent',
      label: 'Silent',
      ...keysOf(ada),
      endpointUrl: `http://127.0.0.1:${(silent.address() as AddressInfo).port}`,
    },
    { id: 'locked', label: '', authMethod: 'accessKey', accessKeyId: 'AKIALOCKED', region: 'eu-north-1' },
    {
      id: 'portal',
      label: 'Analysts',
      authMethod: 'sso',
      ssoStartUrl: 'https://work.example/start',
      ssoRegion: 'eu-west-1',
      ssoAccountId: '111122223333',
      ssoRoleName: 'Reader',
    },
  ];
  session = new TestBuckets(aws.credentials);
  // Has to be set before the AccountClients are made, as these take over its functions.
  session.saved = {
    unlock: async () => {},
    getStoredAccount: (id) => accounts.find((account) => account.id === id) ?? null,
  };
  // Since retrieveSSOTokens finds nothing, the expected error asks for a sign-in; this other text
  // would appear if the portal were contacted without tokens.
  const noPortal = () => Promise.reject(new Error('The portal is asked.'));
  session.accountClients = new AccountClients({
    saved: { ...session.saved, listStoredAccounts: () => accounts },
    sso: { retrieveSSOTokens: () => null, refreshSSOToken: noPortal, getRoleCredentials: noPortal },
    network: session.network,
  });
});
afterEach(() => {
  // Done here and not in the test that fakes the timers, so that they are restored when that test
  // fails too.
  vi.useRealTimers();
  session[Symbol.dispose]();
});

const named = (...ids: string[]) => ids.map((id) => ({ id }));

test('lists the buckets of saved accounts of all kinds, and says for each why it has none', async () => {
  const client = session.clients.getClient();
  // The order differs from that of the saved list, and the reply has to follow this one. "unknown"
  // gets no entry at all, whereas an account that fails gets one with an error.
  const accounts = named('nas', 'unknown', 'locked', 'ada', 'portal');
  expect(await session.api.unifiedBucketsList({ accounts })).toEqual({
    success: true,
    results: [
      {
        accountId: 'nas',
        label: 'NAS',
        authMethod: 'accessKey',
        region: 'garage',
        buckets: ['near', 'all', 'more'],
        error: null,
      },
      {
        accountId: 'locked',
        label: 'locked',
        authMethod: 'accessKey',
        region: 'eu-north-1',
        buckets: null,
        error: 'Saved account credentials are unavailable. Please authenticate again.',
      },
      {
        accountId: 'ada',
        label: 'Ada',
        authMethod: 'accessKey',
        region: 'us-east-1',
        buckets: ['far', 'near'],
        error: null,
      },
      {
        accountId: 'portal',
        label: 'Analysts',
        authMethod: 'sso',
        region: 'us-east-1',
        buckets: null,
        error: expect.stringMatching(/^Sign in to the SSO portal for “Analysts”/),
      },
    ],
  });
  // The very same client object: looking into other accounts must not replace that of the
  // signed-in session.
  expect(session.clients.getClient()).toBe(client);
});

test('leaves out none of many accounts, and closes the client of each', async () => {
  // Counts the calls while destroy still does its work; leaving the scope restores the method.
  using closed = vi.spyOn(S3Client.prototype, 'destroy');
  // More than the 25 lanes of askAccounts, so five accounts have to wait for a free one. Repeated
  // ids are not merged: each gets its own client and its own reply.
  const many = named(...Array.from({ length: 30 }, () => 'nas'));
  expect(await session.api.unifiedBucketsList({ accounts: many })).toMatchObject({
    results: Array.from({ length: 30 }, () => ({ buckets: ['near', 'all', 'more'] })),
  });
  // Polled, because withAccountClient destroys the client in a callback that it does not wait for.
  await expect.poll(() => closed.mock.calls.length).toBe(30);
  // None of these holds an id that is a string, so no account is asked and the reply is an empty
  // success, not an error.
  for (const nothing of [[], undefined, [null, 'ada', { id: 7 }]])
    expect(await session.api.unifiedBucketsList({ accounts: nothing as [] })).toEqual({
      success: true,
      results: [],
    });
});

test('gives up an account that does not answer, which holds up no other, and closes its connection', async () => {
  // Has to come before the listing, whose timer must be a fake one. Only these two functions are
  // faked, so that network traffic goes on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // Listens before the request is made, or the event could be missed.
  const connected = once(silent, 'connection') as Promise<[Socket]>;
  const late = session.api.unifiedBucketsList({ accounts: named('silent') });
  const [socket] = await connected;
  // Without resume() the unread request would stay in the socket and keep it from reaching its
  // close event.
  const closed = once(socket.resume(), 'close');
  // The clock stands still meanwhile, so Ada's reply arrives while the silent account is still
  // pending.
  expect(await session.api.unifiedBucketsList({ accounts: named('ada') })).toMatchObject({
    results: [{ buckets: ['far', 'near'] }],
  });
  vi.advanceTimersByTime(15_000);
  expect(await late).toMatchObject({
    success: true,
    results: [{ buckets: null, error: 'ListBuckets(Silent) got no answer within 15 seconds.' }],
  });
  // Resolves only if the client's side ends the connection, as the server never does.
  await closed;
});

test('ends with a sign-out', async () => {
  const connected = once(silent, 'connection') as Promise<[Socket]>;
  const listing = session.api.unifiedBucketsList({ accounts: named('silent') });
  const [socket] = await connected;
  const closed = once(socket.resume(), 'close');
  // Real timers run here, so the message tells that the sign-out ended the listing and not the 15
  // seconds.
  await session.logOut();
  expect(await listing).toMatchObject({ results: [{ error: 'Stopped because you signed out.' }] });
  await closed;
});

/** Lets an index on this computer answer for a bucket. */
function index(searchLocalIndex: SearchLocalIndex) {
  for (const { channel } of Object.values(allAccountsRequests)) session.registry.remove(channel);
  registerAllAccounts(session.registry, session, { searchLocalIndex });
}

test('finds keys in all buckets of all accounts, from the index where it knows them', async () => {
  const indexed = { key: 'a report', size: 5, lastModified: '' };
  index(async (bucketName, text, limit) => {
    // A mismatch throws inside searchIndex, which takes it for a missing answer and searches live.
    // It then shows up as a difference in the reply, not as an error from here.
    expect([text, limit]).toEqual(['report', 50]);
    // A failing index must not fail the bucket: "far" is listed live instead.
    if (bucketName !== 'near') throw new Error('The index is damaged.');
    return { results: [indexed], updatedAt: 7 };
  });
  const search = { pattern: ' Report ', accounts: named('ada', 'nas', 'portal') };
  const reply = await session.api.unifiedBucketsSearch(search);
  const lastModified = expect.stringMatching(/Z$/);
  const ofAda = { accountId: 'ada', accountLabel: 'Ada' };
  const ofNas = { accountId: 'nas', accountLabel: 'NAS' };
  // Live hits carry the bucket's region, index hits a source instead. The sizes are the bytes of
  // the bodies: 4 for "text", 3 for "one".
  const hits = [
    { ...ofAda, bucketName: 'far', key: 'Annual REPORT.pdf', size: 4, lastModified, region: 'eu-west-1' },
    { ...ofAda, bucketName: 'near', ...indexed, source: 'local-index' },
    { ...ofNas, bucketName: 'near', key: 'line\nbreak of a report', size: 3, lastModified, region: 'garage' },
  ];
  // Every request counts, ListBuckets included. Ada has 1 + 1 page of "far" = 2, and the two
  // objects of "far" as scanned, since "near" comes from the index. The NAS has 1 + 1 + 10 + 10 =
  // 22, with pages of 1000 keys, and 1 + 10,000 + 10,000 = 20,001 objects.
  const nothing = { skippedBuckets: [], truncatedBuckets: [], indexedBuckets: [] };
  expect(reply).toEqual({
    success: true,
    accounts: [
      {
        ...ofAda,
        ...nothing,
        results: hits.slice(0, 2),
        scannedObjects: 2,
        indexedBuckets: [{ bucketName: 'near', updatedAt: 7, matched: 1 }],
        listRequests: 2,
      },
      {
        ...ofNas,
        ...nothing,
        results: hits.slice(2),
        // Of the two large buckets, one holds an object more than are looked at.
        scannedObjects: 20_001,
        truncatedBuckets: ['more'],
        listRequests: 22,
      },
      {
        accountId: 'portal',
        accountLabel: 'Analysts',
        ...nothing,
        results: [],
        scannedObjects: 0,
        listRequests: 0,
        error: expect.stringMatching(/^Sign in to the SSO portal/),
      },
    ],
    results: hits,
  });
  expect(aws.requests({ operation: 'ListObjectsV2', bucket: 'near' })).toEqual([]);
});

test('names a bucket that it may not list, and those with more hits than wanted', async () => {
  aws.fault(
    { operation: 'ListObjectsV2', bucket: 'near' },
    { status: 403, code: 'AccessDenied', message: 'No.' },
  );
  // "ot" is in "notes.pdf" only. That one hit fills the limit of 1, but nothing follows it, so
  // "far" is not called truncated. With ".pdf" both keys match, and the second is one too many.
  const search = { pattern: 'ot', accounts: named('ada'), maxResultsPerBucket: 1 };
  expect(await session.api.unifiedBucketsSearch(search)).toMatchObject({
    accounts: [
      { skippedBuckets: [{ bucketName: 'near', error: 'No.' }], truncatedBuckets: [], scannedObjects: 2 },
    ],
    results: [{ key: 'notes.pdf' }],
  });
  expect(await session.api.unifiedBucketsSearch({ ...search, pattern: '.pdf' })).toMatchObject({
    accounts: [{ truncatedBuckets: ['far'] }],
    results: [{ key: 'Annual REPORT.pdf' }],
  });
});

// The text is trimmed before it is measured, so " a " counts as one letter; 513 is one above the
// longest text allowed.
test.each([
  ['of one letter', ' a ', 'Enter at least 2 characters.'],
  ['that is none', 7, 'Enter at least 2 characters.'],
  ['of 513 letters', 'x'.repeat(513), 'Search text is too long.'],
])('searches no account for a text %s', async (_, pattern, error) => {
  const search = { pattern: pattern as string, accounts: named('ada') };
  expect(await session.api.unifiedBucketsSearch(search)).toMatchObject({ success: false, error });
  // The text is checked before the accounts are looked up, so not even a ListBuckets request goes
  // out.
  expect(aws.requests()).toEqual([]);
});
