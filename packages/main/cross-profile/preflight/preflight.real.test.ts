/*
 * Runs the whole preflight against two local services: an AWS with the accounts of Ada and Bob,
 * and a compatible server with one set of credentials. Both hold buckets of the same names, so
 * that a mix-up between storages would show. Most tests change a base request from Ada's photos to
 * Bob's archive and look at the route, the error or the checks that come back. The buckets are
 * filled once and shared, so the order of the tests matters where one of them changes a bucket.
 */
import {
  CreateBucketCommand,
  PutBucketPolicyCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startLocalAws } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testAccounts } from '../../testing/testAccounts.ts';
import { refuseOverlap } from '../request/overlap.ts';
import { requireTransfer } from '../request/transferRules.ts';
import { preflight } from './preflight.ts';

const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', account: '111122223333' };
const bob = { accessKeyId: 'AKIABOB', secretAccessKey: 'secret of Bob', account: '444455556666' };
const aws = await startAwsForTests({ accessKeys: [ada, bob] });
const server = await startLocalAws();
afterAll(() => server.stop());

/**
 * Two names for the same credentials stand for two profiles of one account. The endpoints of the
 * two server profiles differ by a final "/", which must not make them two storages.
 */
const { accountClients } = testAccounts({
  ada,
  'ada too': ada,
  bob,
  server: { ...server.credentials, endpointUrl: server.endpoint },
  'server too': { ...server.credentials, endpointUrl: `${server.endpoint}/` },
});

const put = (client: S3Client, Bucket: string, ...keys: string[]) =>
  Promise.all(keys.map((Key) => client.send(new PutObjectCommand({ Bucket, Key, Body: Key }))));

// On AWS the two buckets belong to different accounts, on the server to the same one. The keys
// serve particular cases: "up/up/x" becomes "up/x" when "up/" is copied to the root and so lands
// in its own source, and "Best of/old" makes "Best of/" a folder.
beforeAll(async () => {
  const hers = aws.client({ credentials: ada });
  for (const [one, other] of [
    [hers, aws.client({ credentials: bob })],
    [server.client(), server.client()],
  ] as const) {
    await one.send(new CreateBucketCommand({ Bucket: 'photos' }));
    await other.send(new CreateBucketCommand({ Bucket: 'archive' }));
    await put(one, 'photos', '/a/x', 'a/x', 'a/y', 'a/z', 'b/x', 'up/up/x');
    await put(other, 'archive', 'x', 'y', 'Best of/old');
  }
  // Lets Bob's account read Ada's photos, which the direct route needs. The private bucket gets no
  // such policy, so there his identity is refused.
  const Policy = JSON.stringify({
    Version: '2012-10-17',
    Statement: {
      Effect: 'Allow',
      Principal: { AWS: bob.account },
      Action: 's3:*',
      Resource: ['arn:aws:s3:::photos', 'arn:aws:s3:::photos/*'],
    },
  });
  await hers.send(new PutBucketPolicyCommand({ Bucket: 'photos', Policy }));
  await hers.send(new CreateBucketCommand({ Bucket: 'private' }));
  await put(hers, 'private', 'a/x');
});

const request: CrossProfileTransferRequest = {
  operation: 'copy',
  strategy: 'auto',
  source: { accountId: 'ada', bucket: 'photos', prefix: 'a/' },
  destination: { accountId: 'bob', bucket: 'archive' },
};
const to = (accountId: string, bucket = 'archive', prefix?: string) => ({
  destination: { accountId, bucket, prefix },
});
/**
 * The merge is shallow: a changed source or options replaces the whole object, which is why tests
 * spread request.source when they alter one field of it.
 */
const check = (changes: object = {}) => preflight(accountClients, { ...request, ...changes });
/**
 * Gives the route on success and the error otherwise, so one expected value covers both endings.
 */
const outcome = async (changes: object) => {
  const { success, recommendedStrategy, error } = await check(changes);
  return success ? recommendedStrategy : error;
};

test('Objects stay inside AWS between two accounts that may read each other', async () => {
  expect(await check()).toMatchObject({
    success: true,
    recommendedStrategy: 'direct',
    checks: [
      { id: 'source-auth', status: 'pass' },
      { id: 'destination-auth', status: 'pass' },
      { id: 'source-bucket', status: 'pass' },
      { id: 'destination-bucket', status: 'pass' },
      { id: 'source-read', detail: 'Read access confirmed for a/x.' },
      { id: 'direct-copy', status: 'pass' },
    ],
    warnings: [expect.stringContaining('This is a cross-account transfer.')],
    sourceIdentity: { awsAccountId: ada.account },
    destinationIdentity: { awsAccountId: bob.account },
    sourceOwner: ada.account,
    destinationOwner: bob.account,
    estimated: { exact: false },
  });
  // Besides the two sign-ins there are just GET and HEAD requests: a preflight writes nothing to
  // either bucket.
  expect(aws.requests().filter(({ method }) => !['GET', 'HEAD'].includes(method!))).toMatchObject([
    { service: 'sts' },
    { service: 'sts' },
  ]);
});

// Expected is a route or an error text. Equal names in different storages are no overlap and lead
// to relay, unless direct was demanded, which fails. Within one storage the prefixes decide:
// "a/b/" begins with "a/" and would consume its own output, while the root does not begin with
// "a/" and is allowed. The wording about the same AWS account appears for the two profiles of Ada,
// not for Ada and Bob.
test.each<[string, object, unknown]>([
  ['a compatible server under the same name', to('server', 'photos', 'a/'), 'relay'],
  [
    'AWS from there',
    { source: { accountId: 'server', bucket: 'photos', prefix: 'a/' }, ...to('ada', 'photos', 'a/') },
    'relay',
  ],
  [
    'another bucket of the same server',
    { source: { accountId: 'server', bucket: 'photos', prefix: 'a/' }, ...to('server too') },
    'direct',
  ],
  [
    'elsewhere, directly',
    { strategy: 'direct', ...to('server', 'photos') },
    expect.stringContaining('different storage services'),
  ],
  [
    'the same place of the same account',
    to('ada too', 'photos', 'a/'),
    'The selected profiles resolve to the same AWS account, bucket, and prefix.',
  ],
  ['the same place of another account', to('bob', 'photos', 'a/'), 'Source and destination are identical.'],
  ['the folder itself', to('bob', 'photos', 'a/b/'), expect.stringContaining('consume its own output')],
  [
    'the same place of the same server',
    { source: { accountId: 'server', bucket: 'photos', prefix: 'a/' }, ...to('server too', 'photos', 'a/') },
    'Source and destination are identical.',
  ],
  ['the folder above', to('bob', 'photos'), 'direct'],
  [
    'the folder above, from one that holds another of its name',
    { source: { accountId: 'ada', bucket: 'photos', prefix: 'up/' }, ...to('bob', 'photos') },
    expect.stringContaining('be transferred again'),
  ],
  [
    'a new name at the root',
    {
      source: { accountId: 'ada', bucket: 'photos' },
      keys: ['a/x'],
      destination: { accountId: 'ada too', bucket: 'photos', objectKey: 'new' },
    },
    'direct',
  ],
  ['a bucket that is missing', to('bob', 'nowhere'), expect.stringContaining('no bucket named nowhere')],
  ['a bucket that is to be made', { operation: 'migrate-bucket', ...to('bob', 'nowhere') }, 'direct'],
  ['a profile that is gone', to('eve'), expect.stringContaining('was not found')],
  [
    'a managed job without a manifest',
    { strategy: 'managed' },
    'Role ARN and an S3 Batch Operations CSV manifest are required.',
  ],
  ['what is no place', { destination: undefined }, 'A valid S3 bucket name is required.'],
])('To %s', async (_, changes, expected) => {
  expect(await outcome(changes)).toEqual(expected);
});

// The sample is "a/x", which loses its prefix "a/" and becomes "x". "Best of" gains a "/" because
// something lies under "Best of/". A prefix that already ends in "/" is not looked up, so no
// changed prefix is reported. Nothing lies under "Best/", so "Best" stays the beginning of a name
// and gives "Bestx".
test.each([
  ['Best of', 'Best of/', 'Best of/x'],
  ['Best of/', undefined, 'Best of/x'],
  ['Best', undefined, 'Bestx'],
])(
  'With the prefix “%s”, a folder is meant where there is one',
  async (prefix, destinationPrefix, firstKey) => {
    const result = await check(to('bob', 'archive', prefix));
    expect(result).toMatchObject({ success: true, firstKey });
    expect(result.destinationPrefix).toBe(destinationPrefix);
  },
);

// The detail and the label both have a wording without AWS, so the checks are searched as one
// text.
test('On a compatible server, nothing is said to stay inside AWS', async () => {
  const source = { accountId: 'server', bucket: 'photos', prefix: 'a/' };
  const { checks } = await check({ source, ...to('server too') });
  expect(checks.at(-1)).toMatchObject({ id: 'direct-copy', status: 'pass' });
  expect(JSON.stringify(checks)).not.toContain('AWS');
});

// Under "auto" the refused read leads to relay and the preflight still succeeds; with "direct" the
// same refusal becomes the error.
test('Without the right to read the source, objects pass through this computer', async () => {
  const source = { ...request.source, bucket: 'private' };
  expect(await check({ source })).toMatchObject({
    success: true,
    recommendedStrategy: 'relay',
    warnings: [expect.stringContaining('Relay transfers'), expect.stringContaining('cross-account')],
  });
  expect(await outcome({ source, strategy: 'direct' })).toContain(
    'The destination identity cannot read the source: ',
  );
});

// The three calls take the three ways through the search for a sample. A missing and a forbidden
// key are passed over while "a/y" can be read. A missing key alone gives no sample and therefore
// relay. A forbidden key alone makes the stage fail, since a refusal is not the same as an
// absence.
test('Objects that are gone or forbidden do not hold up the others', async () => {
  aws.fault({ method: 'HEAD', path: '/photos/a/x' }, { status: 403 });
  expect(await outcome({ keys: ['a/gone', 'a/x', 'a/y'] })).toBe('direct');
  expect(await outcome({ keys: ['a/gone'] })).toBe('relay');
  expect(await outcome({ keys: ['a/x'] })).toContain('Source object metadata: ');
});

// Bob opens Ada's bucket. Expecting his own account is refused, so the bucket is tried again
// without an owner, and the policy lets him in with a warning. An owner named by the user is never
// dropped this way: Ada's number passes, and Bob's ends in Access Denied.
test('Whoever has shared a bucket is expected to own it only where the user says so', async () => {
  const source = { ...request.source, accountId: 'bob' };
  expect(await check({ source })).toMatchObject({
    sourceOwner: undefined,
    warnings: ['The source bucket belongs to another AWS account.'],
  });
  // What is not there belongs to nobody.
  expect((await check(to('bob', 'nowhere'))).warnings.join()).not.toContain('belongs to another');
  const owned = (expectedBucketOwner: string) => ({ source: { ...source, expectedBucketOwner } });
  expect(await check(owned(ada.account))).toMatchObject({ success: true, sourceOwner: ada.account });
  expect(await outcome(owned(bob.account))).toBe('Source bucket access: Access Denied');
});

// Without an object to try, "direct" is kept as asked, and the count of zero is exact.
test('An empty source', async () => {
  const source = { ...request.source, prefix: 'none/' };
  expect(await check({ source, strategy: 'direct' })).toMatchObject({
    recommendedStrategy: 'direct',
    estimated: { objectCount: 0, exact: true },
  });
});

// Versioning is switched off in the migration's settings because the check is skipped when the
// migration copies that setting first.
test('A history goes only to where versions are kept', async () => {
  const options = { versionMode: 'all', migrateConfiguration: { versioning: false } };
  const migration = { operation: 'migrate-bucket', options };
  // Without a history there is nothing to lose.
  for (const place of [{}, to('bob', 'nowhere')])
    expect(await check({ ...migration, ...place })).toMatchObject({ success: true });
  // From here on photos keeps versions, and no later test turns that off again. The same
  // migrations that passed above now have a history to lose.
  await aws.client({ credentials: ada }).send(
    new PutBucketVersioningCommand({
      Bucket: 'photos',
      VersioningConfiguration: { Status: 'Enabled' },
    }),
  );
  expect(await outcome({ options })).toContain('"archive" keeps no versions');
  expect(await outcome(migration)).toContain('"archive" keeps no versions');
  expect(await outcome({ ...migration, ...to('bob', 'nowhere') })).toContain('would keep no versions');
  // Leaving out migrateConfiguration passes although the archive still keeps no versions, which
  // shows that versioning is copied by default.
  expect(await outcome({ ...migration, options: { versionMode: 'all' } })).toBe('direct');
});

// The keys become "x", "y" and "z" in the archive, where the first two exist. The review therefore
// counts 2 of 3 and records null as the ETag of "z", so that its absence is remembered too.
test('An overwrite tells what it would replace', async () => {
  const options = { conflictPolicy: 'overwrite' };
  const { checks, reviewedDestination } = await check({ options, keys: ['a/x', 'a/y', 'a/z'] });
  expect(checks.at(-1)).toMatchObject({
    status: 'pass',
    detail: expect.stringMatching(/^2 of 3 destination object\(s\) exist/),
  });
  expect(reviewedDestination).toEqual({
    bucket: 'archive',
    etags: { x: expect.any(String), y: expect.any(String), z: null },
  });
  // With a prefix instead of keys there is no list of names to compare, and the detail says so
  // instead of counting.
  expect((await check({ options })).checks.at(-1)?.detail).toMatch(/^A folder or prefix is selected/);
});

// The third argument makes this a run. Although it overwrites, the last check is the source read:
// no review is added, and two different storages under "auto" give no direct-copy check either.
test('A run waits until the network is back, and reviews nothing', async () => {
  const connect = await server.disconnect();
  const waits = Promise.withResolvers<void>();
  const options = { conflictPolicy: 'overwrite' } as const;
  const checked = preflight(
    accountClients,
    { ...request, ...to('server'), keys: ['a/x'], options },
    { signal: new AbortController().signal, onWaiting: () => waits.resolve() },
  );
  // Reconnecting before the preflight has reported that it waits would let the test pass without
  // any waiting.
  await waits.promise;
  await connect();
  const { success, checks } = await checked;
  expect([success, checks.at(-1)?.id]).toEqual([true, 'source-read']);
});

// Tries the guard used when a transfer starts, which has to find out by itself whether two
// profiles share a storage. Ada and Bob do, despite their different accounts, so equal places are
// refused.
test('Within one storage, also another account starts nothing that runs into its own output', async () => {
  const start = (...places: string[]) => {
    const [source, destination] = places.map((accountId) => ({ accountId, bucket: 'photos', prefix: 'a/' }));
    const transfer = requireTransfer({ ...request, source: source!, destination: destination! });
    return refuseOverlap(accountClients, transfer);
  };
  await expect(start('ada', 'bob')).rejects.toThrow('Source and destination are identical.');
  await expect(start('server', 'server too')).rejects.toThrow('Source and destination are identical.');
  // The same bucket name and prefix on another storage are a different place, so this must
  // resolve.
  await start('ada', 'server');
});
