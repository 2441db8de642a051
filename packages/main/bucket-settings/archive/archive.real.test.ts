/*
 * Sends the archive requests through a test session to an AWS started for these tests, and
 * compares both the answers and the rows that end up in `session.restores`. Faults and held
 * restores set on `aws` bring about lost answers, refusals and restores still under way. The tests
 * share one bucket, so they keep to keys or prefixes that do not disturb each other.
 */
import { CreateBucketCommand, PutObjectCommand, type StorageClass } from '@aws-sdk/client-s3';
import type { BulkRestoreOutcome } from '@corvane/bridge/bucket-settings/archive.ts';
import { beforeAll, expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const bucketName = 'archive';
const choice = { tier: 'Standard', days: 7 } as const;
const address = (key: string) => ({ bucketName, key });

/** What S3 was asked for the object "tiered", which the local AWS could not restore. */
let asked: string | undefined;

/**
 * Keeps the request body for the assertion on its XML. Status 202 is what `restoreObject` reads as
 * newly initiated; 200 would mean already restored.
 */
const reply = (_: unknown, body: string) => {
  asked = body;
  return new Response(null, { status: 202 });
};
const aws = await startAwsForTests({
  answers: [{ match: { operation: 'RestoreObject', key: 'tiered' }, reply }],
});
beforeAll(async () => {
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName, CreateBucketConfiguration }));
});

/**
 * Each object holds the three bytes of "old", which the listing test expects as its size.
 */
const put = (StorageClass: StorageClass, ...keys: string[]) =>
  Promise.all(
    keys.map((Key) =>
      aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body: 'old', StorageClass })),
    ),
  );
const row = (key: string, status: string, more: object = {}) => ({
  bucket: bucketName,
  key,
  region: 'eu-west-1',
  tier: 'Standard',
  status,
  ...more,
});
/**
 * Bulk restores run in several lanes, so rows and failures arrive in no fixed order. Sorting a
 * copy by key makes them comparable and leaves the recorded list alone.
 */
const inOrder = <Row extends { key: string }>(rows: readonly Row[]) =>
  rows.toSorted((one, other) => one.key.localeCompare(other.key));

it('restores an object, and tells how far that is', async () => {
  await put('DEEP_ARCHIVE', 'film');
  // Restores stay in progress until `finish` is called, which lets the test see the state between
  // the request and the restored copy.
  const finish = await aws.holdRestores();
  using session = new TestBucketSettings(aws.credentials);
  const { initiateRestore, getRestoreStatus } = session.api.glacier;
  const restore = () => initiateRestore({ ...address('film'), ...choice });
  const status = async () => ((await getRestoreStatus(address('film'))) as { restore?: object }).restore;
  expect(await status()).toEqual({ state: 'not-restored' });
  const started = { success: true, ...address('film'), ...choice, restoreMode: 'glacier' };
  expect(await restore()).toEqual({ ...started, alreadyRestored: false });
  expect(await status()).toEqual({ state: 'in-progress' });
  // The refusal is the only failure of this request. With no earlier try that might have begun the
  // restore, `restoreObject` passes the error on and does not claim the restore as its own.
  expect(await restore()).toMatchObject({ success: false, code: 'RestoreAlreadyInProgress' });
  await finish();
  expect(await status()).toEqual({ state: 'restored', expiresAt: expect.stringMatching(/^\w{3}, .* GMT$/) });
  // S3 answers 200 for an object that is already restored, which turns into `alreadyRestored:
  // true` and a second row.
  expect(await restore()).toEqual({ ...started, alreadyRestored: true });
  // A single restore that S3 refuses leaves no row.
  expect(session.restores).toEqual([row('film', 'initiated'), row('film', 'already-restored')]);
});

it('asks for no days where objects come back for good', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const tiered = { ...address('tiered'), tier: 'Bulk', restoreMode: 'intelligent-tiering' } as const;
  // 400 days would be out of range for a Glacier restore. With Intelligent-Tiering, `checkChoice`
  // returns before it looks at the days and drops them, so the answer has none either.
  expect(await session.api.glacier.initiateRestore({ ...tiered, days: 400, versionId: 'v1' })).toEqual({
    success: true,
    ...tiered,
    alreadyRestored: false,
  });
  // The pattern lets nothing stand between the opening tag and the job parameters, or after them,
  // so a `Days` element would fail it.
  expect(asked).toMatch(
    /<RestoreRequest[^>]*><GlacierJobParameters><Tier>Bulk<\/Tier><\/GlacierJobParameters><\/R/,
  );
  expect(aws.requests('RestoreObject').at(-1)?.query).toMatchObject({ versionId: 'v1' });
});

it('names the objects of a run that could not be restored, and why', async () => {
  await put('GLACIER', 'a', 'b', 'back', 'denied', 'lost');
  await put('INTELLIGENT_TIERING', 'active');
  await put('STANDARD', 'warm');
  using session = new TestBucketSettings(aws.credentials);
  const { initiateRestore, initiateBulkRestore } = session.api.glacier;
  // Restored beforehand, so that the bulk run finds one object already restored. The row of this
  // first request is then cleared, to leave only those of the run.
  await initiateRestore({ ...address('back'), ...choice });
  session.restores.length = 0;
  const refuse = (key: string, code: string) =>
    aws.fault({ operation: 'RestoreObject', key }, { status: 403, code, message: code });
  refuse('denied', 'AccessDenied');
  refuse('active', 'ObjectAlreadyInActiveTierError');
  // The reply is cut on the repeated tries too, so the final error has no HTTP status. That is why
  // "lost" is among the failures below but has no row.
  aws.fault({ operation: 'RestoreObject', key: 'lost' }, { cutReplyAfter: 0 });
  const keys = ['warm', 'lost', 'denied', 'back', 'b', 'active', 'a'];
  const reply = (await initiateBulkRestore({ bucketName, keys, ...choice })) as BulkRestoreOutcome;
  const reason = "The operation is not valid for the object's storage class";
  // The seven keys add up: "a" and "b" are initiated, "back" was restored already, and four
  // failed. A single failure is enough to make `success` false.
  expect({ ...reply, failed: inOrder(reply.failed) }).toEqual({
    success: false,
    initiatedCount: 2,
    alreadyRestoredCount: 1,
    failed: [
      {
        key: 'active',
        code: 'ObjectAlreadyInActiveTierError',
        error: 'ObjectAlreadyInActiveTierError',
      },
      { key: 'denied', code: 'AccessDenied', error: 'AccessDenied' },
      { key: 'lost', code: 'ECONNRESET', error: 'The connection to the server broke off.' },
      { key: 'warm', code: 'InvalidObjectState', error: reason },
    ],
  });
  // That one fails whose answer was lost is not said: S3 may be at it.
  expect(inOrder(session.restores)).toEqual([
    row('a', 'initiated'),
    row('active', 'settled'),
    row('b', 'initiated'),
    row('back', 'already-restored'),
    row('denied', 'failed', { error: 'AccessDenied' }),
    row('warm', 'failed', { error: reason }),
  ]);
});

it('counts a restore as started when only the answer was lost, and not one that others have started', async () => {
  await put('GLACIER', 'mine', 'theirs');
  const finish = await aws.holdRestores();
  using session = new TestBucketSettings(aws.credentials);
  const { initiateRestore, initiateBulkRestore } = session.api.glacier;
  await initiateRestore({ ...address('theirs'), ...choice });
  // The first try reaches S3 and loses its answer; the repeated one is told
  // RestoreAlreadyInProgress. The earlier failure has no status, so the restore may have begun
  // with it and counts as initiated.
  aws.fault({ operation: 'RestoreObject', key: 'mine' }, { times: 1, cutReplyAfter: 0 });
  // Here the first try fails with 503, by which S3 says that it did not take the request. The
  // RestoreAlreadyInProgress that follows must then come from the restore started above, so this
  // key is a failure.
  aws.fault({ operation: 'RestoreObject', key: 'theirs' }, { times: 1, status: 503, code: 'SlowDown' });
  expect(await initiateBulkRestore({ bucketName, keys: ['mine', 'theirs'], ...choice })).toMatchObject({
    initiatedCount: 1,
    failed: [{ key: 'theirs', code: 'RestoreAlreadyInProgress' }],
  });
  // "theirs" has two rows: one from the single request before the run, one from the run itself.
  expect(inOrder(session.restores)).toEqual([
    row('mine', 'initiated'),
    row('theirs', 'initiated'),
    row('theirs', 'settled'),
  ]);
  await finish();
});

it('sends nothing more once somebody else has signed in', async () => {
  const keys = Array.from({ length: 20 }, (_, index) => `of Ann ${index}`);
  await put('GLACIER', ...keys);
  using session = new TestBucketSettings(aws.credentials);
  const answered = Promise.withResolvers<void>();
  // No restore is answered until the promise resolves, so the run is sure to be under way when the
  // sign-in changes.
  aws.fault('RestoreObject', { delay: answered.promise });
  const run = session.api.glacier.initiateBulkRestore({ bucketName, keys, ...choice });
  // Eight is the number of lanes in `restoreObjects`. With all of them waiting, 12 of the 20 keys
  // are still unsent.
  await expect.poll(() => aws.requests('RestoreObject').length).toBe(8);
  session.signIn({ accessKeyId: 'BOB', secretAccessKey: 'secret' });
  answered.resolve();
  const { initiatedCount, failed } = (await run) as BulkRestoreOutcome;
  const error = 'Connection changed while restoring. Retry with the current profile.';
  const unsent = keys.slice(8).map((key) => ({ key, code: 'ConnectionChanged', error }));
  // Only the 12 unsent keys are certain to fail in this way. What becomes of the eight already
  // sent is left open here.
  expect(failed).toEqual(expect.arrayContaining(unsent));
  expect(aws.requests('RestoreObject')).toHaveLength(8);
  // In the panel, those that were never sent would hide the others.
  expect(session.restores).toHaveLength(initiatedCount);
});

it('finds what may have to be restored', async () => {
  await put('GLACIER', 'list/1', 'list/4');
  await put('STANDARD', 'list/2');
  await put('GLACIER_IR', 'list/3');
  await put('INTELLIGENT_TIERING', 'list/5');
  using session = new TestBucketSettings(aws.credentials);
  // Gives the found keys without their five characters of "list/", joined by commas, and whether
  // there may be more.
  const find = async (maxKeys?: number) => {
    const reply = await session.api.glacier.listRestorableObjects({ bucketName, prefix: 'list/', maxKeys });
    if (!reply.success) return reply;
    return [reply.objects.map(({ key }) => key.slice(5)).join(), reply.truncated];
  };
  // Three of the five objects are in a class that needs restoring. A limit of 3 is met exactly
  // with nothing left over, 2 cuts one off, and 0 is raised to 1.
  expect([await find(), await find(3), await find(2), await find(0)]).toEqual([
    ['1,4,5', false],
    ['1,4,5', false],
    ['1,4', true],
    ['1', true],
  ]);
  expect(await session.api.glacier.listRestorableObjects({ bucketName, prefix: 'list/1' })).toMatchObject({
    objects: [{ key: 'list/1', size: 3, storageClass: 'GLACIER', lastModified: expect.stringMatching(/Z$/) }],
  });
});

it('refuses what makes no sense before it asks S3', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const { glacier } = session.api;
  const film = address('film');
  const tier = 'tier must be one of Standard | Bulk | Expedited';
  const days = 'days must be a finite integer between 1 and 365';
  const fast =
    'Expedited tier is not supported for Intelligent-Tiering archive restores; use Standard or Bulk.';
  // Each case is a method, its input and the message expected. The inputs break the declared types
  // on purpose, hence the `unknown` here and the cast at the call.
  const cases: [keyof typeof glacier, unknown, string][] = [
    ['initiateRestore', undefined, 'bucketName is required'],
    ['initiateRestore', { bucketName }, 'key is required'],
    ['initiateRestore', { ...film, tier: 'standard' }, `${tier} (got standard)`],
    ['initiateRestore', { ...film, tier: 'Expedited', restoreMode: 'intelligent-tiering' }, fast],
    ...[undefined, 0, 366, 7.5, '7'].map((wrong): [keyof typeof glacier, unknown, string] => [
      'initiateRestore',
      { ...film, tier: 'Bulk', days: wrong },
      days,
    ]),
    ['getRestoreStatus', { bucketName }, 'bucketName and key are required'],
    ['initiateBulkRestore', { bucketName, keys: [] }, 'keys must be a non-empty array'],
    ['initiateBulkRestore', { bucketName, keys: ['film'] }, tier],
    ['listRestorableObjects', {}, 'bucketName is required'],
  ];
  for (const [name, input, error] of cases) {
    expect(await glacier[name](input as never)).toEqual({ success: false, error, code: 'ValidationError' });
  }
  // From here on the request itself is valid, so the refusal can only come from the missing
  // sign-in.
  session.signOut();
  expect(await glacier.getRestoreStatus(film)).toEqual({
    success: false,
    error: 'Not logged in',
    code: 'NotLoggedIn',
  });
  // Neither the faulty inputs nor the signed-out request may have reached S3.
  expect(aws.requests()).toEqual([]);
});

it('says why it cannot tell how an object stands', async () => {
  using session = new TestBucketSettings(aws.credentials);
  // An answer to a HEAD request has no body, so the code and the explanation have to be worked out
  // from the status alone.
  aws.fault('HeadObject', { status: 403 });
  expect(await session.api.glacier.getRestoreStatus({ ...address('film'), versionId: 'v1' })).toMatchObject({
    code: 'AccessDenied',
    error: expect.stringMatching(/^Unable to read object metadata: AccessDenied\. This profile cannot/),
  });
  expect(aws.requests('HeadObject')[0]?.query).toMatchObject({ versionId: 'v1' });
});
