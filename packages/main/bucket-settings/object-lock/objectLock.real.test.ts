/*
 * Puts the Object Lock requests of a settings session to a server started for the tests, and
 * checks both the replies and what was sent. Buckets and objects are prepared with plain SDK
 * commands from `aws.client()`, while the requests under test go through `session.api`. A session
 * made with `aws.endpoint` is treated as one for a compatible server, which takes other paths than
 * one for AWS. Canned answers and faults play the servers that misbehave. Each test gets its own
 * session and a bucket `plain` without Object Lock, beside `locked`, which has it.
 */
import {
  CreateBucketCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { readSettings } from '../../../../test/support/furnishBucket.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const bucketName = 'locked';
const locked = { bucketName };
const plain = { bucketName: 'plain' };
/**
 * Names no version, so a request with it is about the current one.
 */
const film = { bucketName, key: 'film' };
const done = { success: true };
/**
 * What S3 says itself of a bucket without Object Lock. The handlers have to pass it on, not turn
 * it into "no lock".
 */
const noLock = { code: 'InvalidRequest', error: 'Bucket is missing Object Lock Configuration' };
let session: TestBucketSettings;

const aws = await startAwsForTests({
  bucket: { Bucket: bucketName, ObjectLockEnabledForBucket: true },
  answers: [
    // What a server answers that takes every request for one for the bucket or the object itself.
    { match: { bucket: 'overlooked', operation: /Lock/ }, reply: () => new Response('<ListBucketResult/>') },
    {
      match: { bucket: 'careless', operation: /Lock/ },
      // The pattern fits the write as well as the read, so this bucket accepts a configuration and
      // afterwards has nothing to show for it.
      reply: () => new Response(null, { status: 204 }),
    },
    {
      match: { key: 'overlooked', operation: /^GetObject(LegalHold|Retention)$/ },
      // Fits just the two reads of a lock. The object can still be stored and its head read, so a
      // request gets as far as asking for the lock.
      reply: () => new Response('<p>Hi</p>'),
    },
  ],
});
beforeEach(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'plain' }));
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * `more` comes last and can move the object to another bucket or key. In a bucket without versions
 * S3 names none, and the result is an empty text.
 */
const put = async (more: Partial<PutObjectCommandInput> = {}) => {
  const command = new PutObjectCommand({ Bucket: bucketName, Key: 'film', Body: 'text', ...more });
  const { VersionId = '' } = await aws.client().send(command);
  return VersionId;
};
/**
 * A day has 86,400,000 milliseconds, so `inDays(2)` is 172,800,000 milliseconds from now, as ISO
 * text.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();

describe('the default retention', () => {
  // Replaces the whole rule of the bucket `locked` through the AWS session. Tests for a compatible
  // server need a call of their own.
  const change = (mode: RetentionMode, period: { days?: number; years?: number }) =>
    session.api.putObjectLockConfiguration({
      ...locked,
      configuration: { rule: { defaultRetention: { mode, ...period } } },
    });
  // Unwraps the configuration, but gives back a failed reply whole, so that a test can compare its
  // code and error.
  const read = async () => {
    const reply = await session.api.getObjectLockConfiguration(locked);
    return 'configuration' in reply ? reply.configuration : reply;
  };

  test('is set, changed and taken away, also where there are objects', async () => {
    await put();
    // Object Lock is on and there is no rule yet. The reply then has `rule` as undefined, which
    // `toEqual` takes for missing.
    expect(await read()).toEqual({ objectLockEnabled: 'Enabled' });
    expect(await change('GOVERNANCE', { days: 30 })).toEqual(done);
    expect(await change('COMPLIANCE', { years: 1 })).toEqual(done);
    // Nothing of the 30 days may be left beside the one year, since S3 takes either days or years.
    expect(await read()).toEqual({
      objectLockEnabled: 'Enabled',
      rule: { defaultRetention: { mode: 'COMPLIANCE', years: 1 } },
    });
    // A configuration without a rule takes the default retention away. Object Lock itself stays
    // on, as it cannot be turned off again.
    expect(await session.api.putObjectLockConfiguration({ ...locked, configuration: {} })).toEqual(done);
    // Looks at what the server has stored, where an empty rule element would show that the API's
    // reply leaves out.
    const settings = await readSettings(aws.client(), bucketName);
    expect(settings['object-lock']).toMatch(
      /<ObjectLockConfiguration[^>]*><ObjectLockEnabled>Enabled<\/ObjectLockEnabled><\/ObjectLockConfiguration>$/,
    );
  });

  test('comes with Object Lock to a bucket that has had none', async () => {
    const { api } = session;
    const none = { success: true, configuration: null };
    expect(await api.getObjectLockConfiguration(plain)).toEqual(none);
    // The same empty configuration that removes a rule elsewhere turns Object Lock on here.
    const enable = { ...plain, configuration: {} };
    expect(await api.putObjectLockConfiguration(enable)).toMatchObject({ code: 'InvalidBucketState' });
    const VersioningConfiguration = { Status: 'Enabled' as const };
    // S3 wants versioning first: the request refused above with InvalidBucketState succeeds
    // unchanged after this.
    await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'plain', VersioningConfiguration }));
    expect(await api.putObjectLockConfiguration(enable)).toEqual(done);
    expect(await api.getObjectLockConfiguration(plain)).toMatchObject({
      configuration: { objectLockEnabled: 'Enabled' },
    });
  });

  test('counts as set when only the answers were lost', async () => {
    // The write reaches the server and just its reply is lost, so success has to come from reading
    // the setting back.
    aws.fault('PutObjectLockConfiguration', { cutReplyAfter: 0 });
    expect(await change('GOVERNANCE', { days: 30 })).toEqual(done);
  });

  test('counts on a compatible server only once it is there: some say yes to everything', async () => {
    // The second argument makes this a session for a custom endpoint, where a write is checked by
    // reading it back. `using` disposes of it when the test ends.
    using own = new TestBucketSettings(aws.credentials, aws.endpoint);
    const set = (bucket: string, years: number) => {
      const configuration = { rule: { defaultRetention: { mode: 'GOVERNANCE', years } } } as const;
      return own.api.putObjectLockConfiguration({ bucketName: bucket, configuration });
    };
    // The 204 alone would look like success. The read that follows finds no such rule, hence
    // VerificationFailed.
    expect(await set('careless', 1)).toMatchObject({ success: false, code: 'VerificationFailed' });
    expect(await set(bucketName, 1)).toEqual(done);
    // Longer than Ceph can count.
    expect(await set(bucketName, 100)).toMatchObject({ success: false, code: 'InvalidParameter' });
    // The same 100 years are fine for the AWS session, so the limit belongs to custom endpoints.
    expect(await change('GOVERNANCE', { years: 100 })).toEqual(done);
  });

  test('is not written without a choice, or while what is there cannot be read', async () => {
    using own = new TestBucketSettings(aws.credentials, aws.endpoint);
    // The first has no configuration at all, the second a retention without a mode. Taking the
    // second for an empty rule would remove what the bucket has.
    for (const nothing of [undefined, { rule: { defaultRetention: {} } }] as never[]) {
      const reply = await session.api.putObjectLockConfiguration({ ...locked, configuration: nothing });
      expect(reply).toMatchObject({ code: 'InvalidParameter' });
    }
    const overlooked = { bucketName: 'overlooked', configuration: {} };
    const unread = { success: false, code: 'InvalidResponse' };
    expect(await own.api.getObjectLockConfiguration(overlooked)).toMatchObject(unread);
    // The change fails with the code of the read, because it looks at the present configuration
    // before it writes.
    expect(await own.api.putObjectLockConfiguration(overlooked)).toMatchObject(unread);
    // The fault stays in force for both calls below: the read and the change each run into it.
    aws.fault('GetObjectLockConfiguration', { status: 403, code: 'AccessDenied', message: 'Not for you' });
    const denied = { success: false, code: 'AccessDenied', error: 'Not for you' };
    expect(await read()).toEqual(denied);
    expect(await change('GOVERNANCE', { days: 30 })).toEqual(denied);
    // Covers the calls above together, those to `overlooked` included. The list leaves out the
    // setup's own commands, or the PUT that created `plain` would be in it.
    expect(aws.requests({ method: 'PUT' })).toEqual([]);
  });
});

describe('the locks of an object', () => {
  test('are set and read for the current version, or the one that is named', async () => {
    const { api } = session;
    // Two uploads to one key make two versions: `first` is the older, and `current` is what a
    // request without a version reaches.
    const first = { ...film, versionId: await put() };
    const current = { ...film, versionId: await put() };
    // An empty version counts as none given, so this has to act on `current`.
    const unnamed = { ...film, versionId: '' };
    const retention = { mode: 'GOVERNANCE' as const, retainUntilDate: inDays(2) };
    expect(await api.putObjectRetention({ ...unnamed, ...retention })).toEqual(done);
    expect(await api.putObjectLegalHold({ ...first, status: 'ON' })).toEqual(done);

    expect(await api.getObjectRetention(unnamed)).toEqual({ success: true, retention });
    expect(await api.getObjectRetention(current)).toEqual({ success: true, retention });
    // The retention went to the current version alone, and an older version without one answers
    // null, not an error.
    expect(await api.getObjectRetention(first)).toEqual({ success: true, retention: null });
    // The hold lies on `first`, so the current version has none.
    expect(await api.getObjectLegalHold(film)).toEqual({ success: true, legalHold: null });
    expect(await api.getObjectLegalHold(first)).toEqual({ success: true, legalHold: { status: 'ON' } });
  });

  test('are weakened only when that is asked for', async () => {
    const { api } = session;
    await put();
    const retention = { ...film, mode: 'GOVERNANCE' as const, retainUntilDate: inDays(2) };
    expect(await api.putObjectRetention(retention)).toEqual(done);
    // One minute from now instead of two days, and given as a number: the date may come as
    // milliseconds or as text.
    const sooner = { ...retention, retainUntilDate: Date.now() + 60_000 };
    expect(await api.putObjectRetention(sooner)).toMatchObject({ success: false, code: 'AccessDenied' });
    // The identical request passes once the bypass is asked for, so the refusal came from the
    // missing flag and not from the date.
    expect(await api.putObjectRetention({ ...sooner, bypassGovernanceRetention: true })).toEqual(done);
  });

  test("fail with S3's own words where the bucket has no Object Lock, or the object is missing", async () => {
    const { api } = session;
    await put({ Bucket: 'plain' });
    const free = { ...plain, key: 'film' };
    const retention = { mode: 'COMPLIANCE' as const, retainUntilDate: inDays(1) };
    expect(await api.getObjectRetention(free)).toMatchObject(noLock);
    expect(await api.getObjectLegalHold(free)).toMatchObject(noLock);
    expect(await api.putObjectRetention({ ...free, ...retention })).toMatchObject(noLock);
    expect(await api.putObjectLegalHold({ ...free, status: 'ON' })).toMatchObject(noLock);
    // Nothing was stored under this key in `locked` during this test. A missing object is an
    // error, not an object without a lock.
    expect(await api.getObjectRetention(film)).toMatchObject({ success: false, code: 'NoSuchKey' });
  });

  test('are none where a server says so in its own way, but not where it answers with something else', async () => {
    using own = new TestBucketSettings(aws.credentials, aws.endpoint);
    const { api } = own;
    // Both go to the bucket with Object Lock and so have versions, which lets the lock be asked
    // for on a custom endpoint too.
    for (const Key of ['film', 'overlooked']) await put({ Key });
    await put({ Bucket: 'plain' });
    const none = { success: true, legalHold: null };
    expect(await api.getObjectLegalHold(film)).toEqual(none);
    const overlooked = { bucketName, key: 'overlooked' };
    expect(await api.getObjectLegalHold(overlooked)).toMatchObject({ code: 'InvalidResponse' });
    expect(await api.getObjectRetention(overlooked)).toMatchObject({ code: 'InvalidResponse' });
    // A server that does not know legal holds has none to tell, so on a custom endpoint 501 counts
    // as "no lock".
    aws.fault('GetObjectLegalHold', { status: 501, code: 'NotImplemented' });
    expect(await api.getObjectLegalHold(film)).toEqual(none);
    // Ends the fault and empties the list of requests, while the stored objects stay: the head of
    // `film` in `plain` is still found below.
    aws.reset();
    // Without versions there are no locks, and the answer could be the whole object.
    expect(await api.getObjectLegalHold({ ...plain, key: 'film' })).toEqual(none);
    // The head showed no version, so the request for the lock was not sent.
    expect(aws.requests().map(({ operation }) => operation)).toEqual(['HeadObject']);
  });

  const notInFuture = 'retainUntilDate must be in the future for COMPLIANCE mode.';
  // The date is read before the mode is considered, so an unreadable one gets the same error in
  // both modes. `Date.now()` is taken when the table is built and has passed by the time the
  // handler compares, which asks for a strictly later time.
  test.each([
    ['COMPLIANCE', 'not a date', 'Invalid retainUntilDate value'],
    ['GOVERNANCE', '06/07/2031', 'Invalid retainUntilDate value'],
    ['GOVERNANCE', undefined, 'Invalid retainUntilDate value'],
    ['COMPLIANCE', '2020-01-01T00:00:00Z', notInFuture],
    ['COMPLIANCE', Date.now(), notInFuture],
  ] as const)('a %s retention until %j is refused', async (mode, retainUntilDate, error) => {
    const retention = { ...film, mode, retainUntilDate: retainUntilDate as string };
    expect(await session.api.putObjectRetention(retention)).toEqual({
      success: false,
      code: 'ValidationError',
      error,
    });
    // Refused before anything goes to the server.
    expect(aws.requests()).toEqual([]);
  });

  test('S3 decides on a GOVERNANCE retention in the past', async () => {
    await put();
    // The check for a future date is for COMPLIANCE alone, so this one is sent. A date without a
    // time can be read as well.
    const past = { ...film, mode: 'GOVERNANCE' as const, retainUntilDate: '2020-01-01' };
    // Gives the refusal words of its own, to show that the user gets to see what the server said.
    aws.fault('PutObjectRetention', { status: 400, code: 'InvalidArgument', message: 'Too late' });
    expect(await session.api.putObjectRetention(past)).toMatchObject({ error: 'Too late' });
  });
});
