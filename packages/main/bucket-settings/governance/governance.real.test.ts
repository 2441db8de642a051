/*
 * Tests the bulk requests on objects, which are preview, metadata rewrite, legal hold and
 * retention, through the session's API against the S3 that startAwsForTests provides. Objects are
 * put, and their state is looked at, with aws.client(), beside the code under test. With aws.fault
 * an operation fails, waits, loses its answer or lets something happen meanwhile; aws.requests
 * tells what the session has sent. A session that is given aws.endpoint works with a custom
 * endpoint, where locks are read before they are written.
 */
import {
  CreateBucketCommand,
  HeadObjectCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
  PutObjectRetentionCommand,
} from '@aws-sdk/client-s3';
import type {
  GovernanceTarget,
  MetadataPatch,
  RetentionMode,
} from '@corvane/bridge/bucket-settings/governance.ts';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const bucketName = 'locked';
/**
 * The most that S3 copies in one request, 5,368,709,120 bytes. An object of just this size can
 * still be rewritten.
 */
const fiveGiB = 5 * 1024 ** 3;
let session: TestBucketSettings;

/**
 * Pretends a size, so that no object of gigabytes has to be stored. A reply to HeadObject has no
 * body, so its content-length can say anything.
 */
const sized = (key: string, size: number) => ({
  match: { operation: 'HeadObject', key },
  reply: () => new Response(null, { headers: { 'content-length': String(size) } }),
});
/** What a server without Object Lock answers that takes all requests for those for the object itself. */
const asObject = (key: string, content: string) => ({
  match: { operation: /^GetObject(LegalHold|Retention)$/, key },
  reply: () => new Response(content),
});
/** What such a server answers for an object that is too long to be waited for. */
const endless = {
  ...asObject('film', ''),
  reply: () => {
    // Sends one byte and never closes the stream. Code that reads such a reply to its end would
    // wait forever.
    const begin = (content: ReadableStreamDefaultController) => content.enqueue(Buffer.from('a'));
    return new Response(new ReadableStream({ start: begin }), {
      headers: { 'content-length': `${fiveGiB}` },
    });
  },
};
/**
 * These answers hold for the whole file and are chosen by key, so a test that needs ordinary
 * replies must use other keys.
 */
const aws = await startAwsForTests({
  bucket: { Bucket: bucketName, ObjectLockEnabledForBucket: true },
  answers: [
    sized('large', fiveGiB),
    sized('too-large', fiveGiB + 1),
    sized('huge', 1024 ** 4),
    asObject('page', '<p>Hi</p>'),
    asObject('text', 'Hi'),
    asObject('empty', ''),
    endless,
  ],
});
beforeEach(async () => {
  // Created without Object Lock or versions, unlike the bucket "locked".
  await aws.client().send(new CreateBucketCommand({ Bucket: 'plain' }));
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * The body "text" is four bytes long, which the preview's size relies on. As the further input
 * comes last, it can name another bucket; without versions there, the result is an empty string.
 */
const put = async (Key: string, more: Partial<PutObjectCommandInput> = {}) => {
  const command = new PutObjectCommand({ Bucket: bucketName, Key, Body: 'text', ...more });
  const { VersionId = '' } = await aws.client().send(command);
  return VersionId;
};
/** What keeps a version from being deleted. */
const locksOf = async (Key: string, VersionId: string) => {
  // HeadObject tells hold and retention of one version in a single reply, without the requests
  // that the code under test uses.
  const found = await aws.client().send(new HeadObjectCommand({ Bucket: bucketName, Key, VersionId }));
  return {
    hold: found.ObjectLockLegalHoldStatus,
    mode: found.ObjectLockMode,
    until: found.ObjectLockRetainUntilDate,
  };
};
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000);
/**
 * Worked out once, so that a date read back can be compared to the millisecond. Going from the
 * later to the sooner one shortens a retention by a day.
 */
const [sooner, later] = [inDays(1), inDays(2)];

const preview = async (targets: string[], bucket = bucketName) => {
  const reply = await session.api.bulkObjectGovernance.preview({ bucketName: bucket, targets });
  // Leaves the tests only replies with objects, and shows the message when the whole preview was
  // refused.
  if ('error' in reply) throw new Error(reply.error);
  return reply;
};

describe('a preview', () => {
  test('tells what each object has, and which could not be looked at', async () => {
    // The city is written as an encoded word, the way S3 shows texts beyond ASCII, and the preview
    // must decode it. The name "By" comes back as "by", since S3 keeps metadata names in lower
    // case.
    const versionId = await put('kept', {
      ContentType: 'text/x',
      CacheControl: 'no-store',
      Metadata: { By: 'Ada', city: '=?UTF-8?B?5p2x5Lqs?=' },
      ObjectLockLegalHoldStatus: 'ON',
      ObjectLockMode: 'GOVERNANCE',
      ObjectLockRetainUntilDate: later,
    });
    await put('free');
    // HeadObject already fails for this key while its retention is still awaited.
    aws.fault({ operation: 'GetObjectRetention', key: 'missing' }, { delay: 50 });
    const { objects, ...rest } = await preview(['kept', 'free', 'missing']);
    // A request without a status has had no answer. There must be none left, so the preview has to
    // wait for the slow one although the object has failed by then.
    expect(aws.requests().filter(({ status }) => !status)).toEqual([]);
    // One missing object makes the preview unsuccessful, but the other two are still told.
    expect(rest).toEqual({
      success: false,
      failed: [
        { key: 'missing', code: 'NotFound', error: expect.stringContaining('There is no such object') },
      ],
      warnings: [],
    });
    expect(objects).toHaveLength(2);
    // Looked up by key, because the objects need not come in the order in which they were asked
    // for.
    expect(objects.find(({ key }) => key === 'kept')).toEqual({
      key: 'kept',
      versionId,
      eTag: expect.stringMatching(/^".*"$/),
      size: 4,
      metadata: { by: 'Ada', city: '東京' },
      contentType: 'text/x',
      cacheControl: 'no-store',
      legalHold: 'ON',
      retention: { mode: 'GOVERNANCE', retainUntilDate: later.toISOString() },
      eligibleForMetadataRewrite: true,
    });
    // Having no lock is no reason for a warning: the list of warnings above is empty.
    expect(objects.find(({ key }) => key === 'free')).toMatchObject({
      legalHold: undefined,
      retention: undefined,
    });
  });

  test('says for how many objects a hold or retention could not be read, and why', async () => {
    // The hold is denied for all three, the retention fails for "c" alone, which gives the counts
    // 3 and 1 below.
    for (const key of ['a', 'b', 'c']) await put(key);
    aws.fault('GetObjectLegalHold', {
      status: 403,
      code: 'AccessDenied',
      message: 'Not for you on this key',
    });
    aws.fault(
      { operation: 'GetObjectRetention', key: 'c' },
      { status: 400, code: 'InvalidRequest', message: 'Not today.' },
    );
    // A lock that cannot be read does not make the preview fail. A denial is told as the missing
    // permission, without S3's words about a single key; another error keeps its message.
    expect(await preview(['a', 'b', 'c'])).toMatchObject({
      success: true,
      warnings: [
        'The legal hold of 3 objects could not be read: This profile lacks s3:GetObjectLegalHold.',
        'The retention of 1 object could not be read: Not today.',
      ],
    });
  });

  test('takes buckets and servers without Object Lock for such without holds', async () => {
    await put('a', { Bucket: 'plain' });
    const free = { success: true, objects: [{ key: 'a' }], warnings: [] };
    expect(await preview(['a'], 'plain')).toMatchObject(free);
    // The first preview met S3's own answer for a bucket without Object Lock. This is the answer
    // of a server that does not know the requests at all.
    aws.fault({ operation: /^GetObject(LegalHold|Retention)$/ }, { status: 501, code: 'NotImplemented' });
    expect(await preview(['a'], 'plain')).toMatchObject(free);
  });

  test('asks a server without versions for no locks: it may answer with the whole object', async () => {
    await put('a', { Bucket: 'plain' });
    // The endpoint makes this a session with a custom server; using disposes of it at the end of
    // the test.
    using own = new TestBucketSettings(aws.credentials, aws.endpoint);
    const found = await own.api.bulkObjectGovernance.preview({ bucketName: 'plain', targets: ['a'] });
    expect(found).toMatchObject({ objects: [{ key: 'a' }], warnings: [] });
    // The put that prepared the object is not listed, as it did not go through the session.
    // HeadObject named no version, so neither lock was asked for.
    expect(aws.requests().map(({ operation }) => operation)).toEqual(['HeadObject']);
  });

  test('warns once of objects that are too large for a rewrite', async () => {
    for (const key of ['large', 'too-large', 'huge']) await put(key);
    const { objects, ...rest } = await preview(['large', 'too-large', 'huge']);
    // Two of the three are too large, yet there is a single warning, and neither counts as failed.
    expect(rest).toEqual({
      success: true,
      failed: [],
      warnings: ['Objects larger than 5 GB require multipart copy and are excluded from metadata rewrites.'],
    });
    // Exactly 5 GiB is allowed, one byte more is not.
    const eligible = objects.filter((object) => object.eligibleForMetadataRewrite);
    expect(eligible).toMatchObject([{ key: 'large', size: fiveGiB }]);
  });
});

describe('a metadata rewrite', () => {
  const rewrite = (targets: (GovernanceTarget | string)[], patch: MetadataPatch) =>
    session.api.bulkObjectGovernance.applyMetadata({ bucketName, targets, patch, confirm: true });
  const note = 'Versioned buckets create a new object version for each metadata rewrite.';
  // Lays the object's own metadata beside type and cache, so that a single comparison covers both.
  const metadataOf = async (Key: string): Promise<Record<string, string | undefined>> => {
    const found = await aws.client().send(new HeadObjectCommand({ Bucket: bucketName, Key }));
    return { type: found.ContentType, cache: found.CacheControl, ...found.Metadata };
  };
  const changed = {
    code: 'PreconditionFailed',
    error: 'Object changed after preview; refresh before applying',
  };

  test('puts a patch over what each object has, or in its place', async () => {
    const Metadata = { By: 'Ada', team: 'old' };
    // The key serves as Cache-Control, so a value taken from the wrong object would show.
    for (const key of ['a', 'b']) await put(key, { ContentType: 'text/x', CacheControl: key, Metadata });
    // The name is trimmed and put in lower case, so it replaces "team" instead of standing beside
    // it.
    const userMetadata = { 'TEAM ': 'new' };
    expect(await rewrite(['a', 'b'], { mode: 'merge', userMetadata, contentType: 'text/y' })).toEqual({
      success: true,
      successCount: 2,
      failed: [],
      note,
    });
    // What holds for the bucket is asked once for a run, not for each of its objects.
    expect(aws.requests('GetBucketOwnershipControls')).toHaveLength(1);
    // Replacing drops "by", which the patch does not name, but content type and Cache-Control stay
    // unless the patch has new ones.
    expect(await rewrite(['b'], { mode: 'replace', userMetadata })).toMatchObject({ success: true });
    expect(await metadataOf('a')).toEqual({ type: 'text/y', cache: 'a', by: 'Ada', team: 'new' });
    expect(await metadataOf('b')).toEqual({ type: 'text/y', cache: 'b', team: 'new' });
  });

  test('leaves alone what has changed since the preview, and what is too large', async () => {
    // The loop puts "a" once more, so this version is no longer the current one when it is to be
    // rewritten.
    const older = { key: 'a', versionId: await put('a') };
    for (const key of ['a', 'b', 'too-large']) await put(key);
    const { objects } = await preview(['a', 'b']);
    // Built as the window would do it, from what the preview has shown.
    const [a, b] = ['a', 'b'].map((name) => {
      const { key, versionId, eTag } = objects.find((object) => object.key === name)!;
      return { key, versionId, expectedETag: eTag };
    });
    // Another body gives "b" another ETag than the one that the preview saw.
    await put('b', { Body: 'newer', ContentType: 'text/newer' });
    // The ETag is wrong as well, but the size is what the failure must name.
    const large = { key: 'too-large', expectedETag: '"another"' };
    // The key "a" is there twice, by its old and by its current version, and only the current one
    // may be rewritten.
    const outcome = await rewrite([older, a!, b!, large], { mode: 'replace', contentType: 'text/y' });
    expect(outcome).toMatchObject({ success: false, successCount: 1, note });
    // Sets, because the order in which the objects fail is not fixed.
    expect('failed' in outcome && new Set(outcome.failed)).toEqual(
      new Set([
        { ...older, ...changed },
        { ...b, ...changed },
        {
          ...large,
          code: 'EntityTooLarge',
          error: 'Metadata rewrite exceeds the 5 GB CopyObject limit',
        },
      ]),
    );
    expect(await metadataOf('a')).toEqual({ type: 'text/y' });
    expect(await metadataOf('b')).toEqual({ type: 'text/newer' });
  });

  test('keeps texts of other alphabets byte by byte, and writes new ones as S3 reads them', async () => {
    await put('a', { Metadata: { by: 'Zoë' } });
    const { by } = await metadataOf('a');
    // The client reads each byte of a header as one character, so the four bytes of "Zoë" arrive
    // as four characters. Turned back into bytes, they are the name again.
    expect(Buffer.from(by!, 'latin1').toString()).toBe('Zoë');
    // The first copy is turned away, so a second one must carry the same metadata, neither lost
    // nor encoded twice.
    aws.fault('CopyObject', { status: 503, code: 'SlowDown', times: 1 });
    const patch = { mode: 'merge', userMetadata: { city: '東京' } } as const;
    expect(await rewrite(['a'], patch)).toMatchObject({ success: true });
    // The old text is the same as before the copy, while the new one is written as an encoded
    // word.
    expect(await metadataOf('a')).toMatchObject({ by, city: '=?UTF-8?B?5p2x5Lqs?=' });
  });

  test('names the objects that have lost something by it', async () => {
    using own = new TestBucketSettings(aws.credentials, aws.endpoint);
    for (const key of ['a', 'b']) await put(key);
    // Only the tags of "a" cannot be read, so "b" shows that the rest of the run goes on.
    aws.fault(
      { operation: 'GetObjectTagging', key: 'a' },
      { status: 403, code: 'AccessDenied', message: 'Not for you' },
    );
    const run = { bucketName, targets: ['a', 'b'], patch: { mode: 'merge' } as const, confirm: true };
    // The object is named among the failed, as its tags may be gone, and is left out of the count.
    // The empty patch still makes a rewrite.
    expect(await own.api.bulkObjectGovernance.applyMetadata(run)).toEqual({
      success: false,
      successCount: 1,
      failed: [
        {
          key: 'a',
          code: 'TagsNotKept',
          error: 'Its tags could not be read, and may be lost (Not for you).',
        },
      ],
      note,
    });
  });
});

test('a metadata rewrite that nobody answers holds up no sign-out', async () => {
  const targets = Array.from({ length: 10 }, (_, index) => `${index}`);
  await Promise.all(targets.map((key) => put(key)));
  // This promise is never fulfilled, so the copies stay open for good.
  aws.fault('CopyObject', { delay: new Promise(() => {}) });
  const patch = { mode: 'merge', contentType: 'text/x', userMetadata: {} } as const;
  const request = { bucketName, targets, patch, confirm: true } as const;
  const run = session.api.bulkObjectGovernance.applyMetadata(request);
  // Six of the ten objects are worked on at a time; the other four wait for a place.
  await expect.poll(() => aws.requests('CopyObject').length).toBe(6);

  // Replaced only now, because the poll above needs real timers, and before the sign-out, so that
  // its time limits run on the false clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const signedOut = session.logOut();
    // Before the sign-out itself would give up.
    await vi.advanceTimersByTimeAsync(25_000);
    expect(await signedOut).toMatchObject({ success: true });
  } finally {
    // Otherwise later tests would wait for timers that nobody moves on.
    vi.useRealTimers();
  }
  const outcome = await run;
  // None counts as done. For the six that were sent nobody knows the outcome, which their message
  // must say; the four others were never sent.
  expect(outcome).toMatchObject({ successCount: 0, failed: { length: 10 } });
  const isOpen = ({ error }: { error: string }) => error.endsWith('this change may still be made.');
  expect('failed' in outcome && outcome.failed.filter(isOpen)).toHaveLength(6);
});

describe('a legal hold', () => {
  const hold = (targets: (GovernanceTarget | string)[], status: 'ON' | 'OFF' = 'ON', bucket = bucketName) =>
    session.api.bulkObjectGovernance.setLegalHold({ bucketName: bucket, targets, status, confirm: true });

  test('is set and taken off on the versions that are named, and those that fail are named', async () => {
    const versions = [await put('a'), await put('a'), await put('a')];
    // One target for each version, from the oldest to the newest.
    const [first, second, third] = versions.map((versionId) => ({ key: 'a', versionId }));
    // Borrows a version of another key, so that the request has a version but no object.
    const missing = { key: 'missing', versionId: versions[0], expectedETag: '"x"' };
    // The plain "a" means the current version, which is the third, so all three get their hold.
    expect(await hold([first!, second!, 'a', missing])).toEqual({
      success: false,
      successCount: 3,
      failed: [{ ...missing, code: 'NoSuchKey', error: 'The specified key does not exist.' }],
    });
    expect(await hold([second!], 'OFF')).toEqual({ success: true, successCount: 1, failed: [] });
    // Reads all three: taking the hold off the second must leave its neighbours alone.
    const holds = [first, second, third].map(async (target) => (await locksOf('a', target!.versionId)).hold);
    expect(await Promise.all(holds)).toEqual(['ON', 'OFF', 'ON']);
  });

  test('names an object that has a newer version than the one that was seen', async () => {
    const versionId = await put('a');
    await put('a');
    const seen = { key: 'a', versionId, expectedETag: '"x"' };
    // The version that was seen does get its hold, as the last line shows. It is still named as
    // failed, because the newer version of the object is without one.
    expect(await hold([seen])).toMatchObject({
      successCount: 0,
      failed: [{ ...seen, code: 'NewerVersion' }],
    });
    expect((await locksOf('a', versionId)).hold).toBe('ON');
  });

  test('counts as set when somebody else signs in before that is looked at', async () => {
    const seen = { key: 'a', versionId: await put('a'), expectedETag: '"x"' };
    const other = { ...aws.credentials, accessKeyId: 'AKIASOMEBODYELSE' };
    // The other user signs in while S3 takes the hold. The look for a newer version cannot follow
    // then, but the hold itself was set.
    aws.fault('PutObjectLegalHold', { meanwhile: () => session.signIn(other) });
    expect(await hold([seen])).toEqual({ success: true, successCount: 1, failed: [] });
  });

  test('counts as set when only the answers were lost', async () => {
    for (const key of ['a', 'b']) await put(key);
    // S3 carries out the request for "a" and only its reply is lost, so reading the hold back
    // finds it set. The request for "b" is cut off before it arrives, so there is nothing to find.
    aws.fault({ operation: 'PutObjectLegalHold', key: 'a' }, { cutReplyAfter: 0 });
    aws.fault({ operation: 'PutObjectLegalHold', key: 'b' }, { cutRequestAfter: 0 });
    expect(await hold(['a', 'b'])).toMatchObject({ successCount: 1, failed: [{ key: 'b' }] });
  });

  test("passes on S3's words where the bucket has no Object Lock", async () => {
    await put('a', { Bucket: 'plain' });
    expect(await hold(['a'], 'ON', 'plain')).toEqual({
      success: false,
      successCount: 0,
      failed: [{ key: 'a', code: 'InvalidRequest', error: 'Bucket is missing Object Lock Configuration' }],
    });
  });

  // The rows differ in what ends the run and in how the objects that were left out are explained.
  test.each([
    [
      'somebody else signs in',
      () => session.signIn({ ...aws.credentials, accessKeyId: 'AKIASOMEBODYELSE' }),
      'ConnectionChanged',
      'Connection changed during the bulk operation. Retry with the current profile.',
    ],
    ['the user signs out', () => session.barrier.begin(), 'AbortError', 'Stopped because you signed out.'],
  ])('is set on no further object once %s', async (_, change, code, error) => {
    const keys = Array.from({ length: 20 }, (_, index) => `${index}`);
    await Promise.all(keys.map((key) => put(key)));
    // Keeps the answers to the holds back until the change has happened, so that no place becomes
    // free before it.
    const changed = Promise.withResolvers<void>();
    aws.fault('PutObjectLegalHold', { delay: changed.promise });
    const run = hold(keys);
    // Waits until all six places are taken; an earlier change would find fewer requests sent.
    await expect.poll(() => aws.requests('PutObjectLegalHold').length).toBe(6);
    change();
    changed.resolve();
    // The requests that were sent only count when their answers come soon.
    const left = keys.slice(6).map((key) => ({ key, code, error }));
    // The fourteen keys from the seventh on must be named. The first six may be among the failed
    // or not, hence arrayContaining.
    expect(await run).toMatchObject({ success: false, failed: expect.arrayContaining(left) });
    // No further request has left, although the answers have freed their places.
    expect(aws.requests('PutObjectLegalHold')).toHaveLength(6);
  });
});

describe('a retention', () => {
  // The confirmation is given here, so these tests are only about the lock.
  const retain = (
    targets: (GovernanceTarget | string)[],
    mode: RetentionMode,
    date: Date,
    bypass?: boolean,
  ) =>
    session.api.bulkObjectGovernance.setRetention({
      bucketName,
      targets,
      mode,
      retainUntilDate: date.toISOString(),
      bypassGovernanceRetention: bypass,
      confirm: true,
    });
  const refused = {
    code: 'AccessDenied',
    error: 'Access Denied because object protected by object lock.',
  };

  test('is shortened in governance mode alone, and only when that is asked for', async () => {
    const [a, b] = [await put('a'), await put('b')];
    expect(await retain(['a'], 'GOVERNANCE', later)).toEqual({ success: true, successCount: 1, failed: [] });
    expect(await retain(['b'], 'COMPLIANCE', later)).toMatchObject({ success: true });
    // The text "true" does not count as leave to bypass, so S3 refuses to shorten the retention.
    expect(await retain(['a'], 'GOVERNANCE', sooner, 'true' as never)).toMatchObject({
      failed: [{ key: 'a', ...refused }],
    });
    // With the bypass, the governance retention of "a" is shortened. The compliance retention of
    // "b" stays, as S3 lets nobody shorten one.
    expect(await retain(['a', 'b'], 'GOVERNANCE', sooner, true)).toEqual({
      success: false,
      successCount: 1,
      failed: [{ key: 'b', ...refused }],
    });
    expect(await locksOf('a', a)).toEqual({ mode: 'GOVERNANCE', until: sooner });
    expect(await locksOf('b', b)).toEqual({ mode: 'COMPLIANCE', until: later });
  });

  test('counts as set when only the answer was lost', async () => {
    await put('a');
    // S3 has set the retention, but the session must read it back to know.
    aws.fault('PutObjectRetention', { cutReplyAfter: 0 });
    expect(await retain(['a'], 'COMPLIANCE', later)).toMatchObject({ success: true });
  });

  test('does not count where a server keeps another date', async () => {
    await put('a');
    session.signIn(aws.credentials, aws.endpoint);
    // Shows that the same request succeeds while nothing interferes, so the failure below comes
    // from the other date.
    expect(await retain(['a'], 'GOVERNANCE', later)).toMatchObject({ success: true });
    const Retention = { Mode: 'GOVERNANCE' as const, RetainUntilDate: sooner };
    // Shortening needs the bypass here too, or S3 would refuse this change and the test would
    // prove nothing.
    const change = { Bucket: bucketName, Key: 'a', BypassGovernanceRetention: true, Retention };
    const meanwhile = () => aws.client().send(new PutObjectRetentionCommand(change));
    // With a custom endpoint the retention is read before the write and again after it. The first
    // read passes; at the second the date has been moved a day earlier, far beyond the second by
    // which dates may differ.
    aws.fault('GetObjectRetention', { after: 1, times: 1, meanwhile });
    expect(await retain(['a'], 'GOVERNANCE', later)).toMatchObject({
      failed: [{ key: 'a', code: 'VerificationFailed' }],
    });
  });
});

test('no server gets a lock that it may take for the object’s new content', async () => {
  using own = new TestBucketSettings(aws.credentials, aws.endpoint);
  const { setLegalHold, setRetention } = own.api.bulkObjectGovernance;
  // The first four keys are answered with the object's content instead of a lock; "locked" gets
  // ordinary replies.
  const targets = ['page', 'text', 'empty', 'film', 'locked'];
  for (const key of targets) await put(key);
  const run = { bucketName, targets, confirm: true };
  // The four fail before a write, and do not keep the fifth from getting its lock.
  const refused = {
    successCount: 1,
    failed: Array(4).fill({ code: 'InvalidResponse' }),
  };
  expect(await setLegalHold({ ...run, status: 'ON' })).toMatchObject(refused);
  const retainUntilDate = later.toISOString();
  expect(await setRetention({ ...run, mode: 'GOVERNANCE', retainUntilDate })).toMatchObject(refused);
  // One write for the hold and one for the retention, both for the key whose answer was that of a
  // server with locks.
  expect(aws.requests({ method: 'PUT' }).map(({ key }) => key)).toEqual(['locked', 'locked']);

  // Nor one that has not answered, or does not have the object any more.
  for (const fault of [
    { status: 403, code: 'AccessDenied' },
    { status: 404, code: 'NoSuchKey' },
  ]) {
    // Clears the requests recorded so far, or the two writes from above would be counted again
    // below.
    aws.reset();
    aws.fault({ operation: /^GetObject(LegalHold|Retention)$/ }, fault);
    // The fault now also strikes "locked", so all five fail.
    const failed = { successCount: 0, failed: Array(5).fill({ code: fault.code }) };
    expect(await setLegalHold({ ...run, status: 'ON' })).toMatchObject(failed);
    expect(await setRetention({ ...run, mode: 'GOVERNANCE', retainUntilDate })).toMatchObject(failed);
    expect(aws.requests({ method: 'PUT' })).toEqual([]);
  }
});

const unconfirmed = 'CONFIRMATION_REQUIRED';
const count = 'Select between 1 and 1,000 objects';
// The rows give the request, what is wrong in it, and the code and message expected. The text "a"
// in the last one has a length of 1, but is no list of targets.
test.each([
  ['applyMetadata', { confirm: 'true' }, unconfirmed, 'Review and confirm the metadata rewrite'],
  ['setLegalHold', {}, unconfirmed, 'Review and confirm the legal-hold change'],
  ['setRetention', {}, unconfirmed, 'Review and confirm the retention change'],
  ['setLegalHold', { confirm: true }, 'ValidationError', 'Legal hold status must be ON or OFF'],
  [
    'setRetention',
    { confirm: true, mode: 'NONE' },
    'ValidationError',
    'Retention mode must be GOVERNANCE or COMPLIANCE',
  ],
  [
    'setRetention',
    { confirm: true, mode: 'COMPLIANCE', retainUntilDate: Date.now() - 1000 },
    'ValidationError',
    'Retention date must be in the future',
  ],
  ['setLegalHold', { confirm: true, status: 'ON', targets: [] }, 'Error', count],
  ['applyMetadata', { confirm: true }, 'Error', 'Metadata mode must be merge or replace'],
  ['preview', { targets: 'a' }, 'Error', count],
] as const)('%s refuses %j', async (name, wrong, code, error) => {
  const { api } = session;
  // What is wrong comes last and so replaces the sound bucket name or targets. The cast is needed
  // because the types would not allow such input.
  const input: never = { bucketName, targets: ['a'], ...wrong } as never;
  expect(await api.bulkObjectGovernance[name](input)).toMatchObject({ success: false, code, error });
  // Wrong input is refused before anything is sent to S3.
  expect(aws.requests()).toEqual([]);
});
