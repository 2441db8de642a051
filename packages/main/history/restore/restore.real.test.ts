/*
 * Runs plans, restores and recovery drills through the session's API against an S3 endpoint for
 * tests, and then looks at what the bucket holds. Most tests follow one path: write objects, take
 * a timestamp, change the objects, review a plan, and execute it, often with something happening
 * in between. Faults injected into single operations place a change or an error at an exact point
 * of a run. Each test gets a new session, and versioning is switched on again before it starts.
 */
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  ListObjectVersionsCommand,
  PutBucketLifecycleConfigurationCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { nextSecond } from '../../../../test/support/nextSecond.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import type { Place } from '../../s3/places/mirrors.ts';
import { lookalikes, oddNames } from '../../testing/testNames.ts';
import { TestHistory } from '../testHistory.ts';

const Bucket = 'photos';
const prefix = 'trips/';
const other = { accessKeyId: 'AKIASOMEBODYELSE0000', secretAccessKey: 'other' };
let session: TestHistory;
/** In place of the versions that S3 has. */
let listVersions: ((from: number) => string) | undefined;

/**
 * The extra answer applies while `listVersions` is set; otherwise the listing shows the objects
 * that a test has really written. `from` is the marker of the page asked for, or 0 on the first.
 */
const aws = await startAwsForTests({
  bucket: { Bucket },
  accessKeys: [other],
  answers: [
    {
      match: ({ operation }) => operation === 'ListObjectVersions' && !!listVersions,
      reply: ({ query: { 'key-marker': from = '0' } }) =>
        new Response(`<ListVersionsResult>${listVersions!(Number(from))}</ListVersionsResult>`),
    },
  ],
});
/**
 * An object with a single version that is also its latest, so it came into being at `time` as far
 * as the listing tells.
 */
const onlyVersion = (name: string | number, time: string) =>
  `<Version><Key>${prefix}${name}</Key><VersionId>1</VersionId><IsLatest>true</IsLatest><LastModified>${time}</LastModified></Version>`;
// Clears what an earlier test may have left behind: made-up listings, a changed sign-in, or
// suspended versioning.
beforeEach(async () => {
  listVersions = undefined;
  session = new TestHistory(aws.credentials);
  await setVersioning('Enabled');
});
afterEach(() => session[Symbol.dispose]());

const setVersioning = (Status: 'Enabled' | 'Suspended') =>
  aws.client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status } }));
/**
 * Names are relative to the folder, and `more` is spread last, so it can override the other
 * fields.
 */
const put = (name: string, Body: string, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket, Key: prefix + name, Body, ...more }));
const remove = (name: string) => aws.client().send(new DeleteObjectCommand({ Bucket, Key: prefix + name }));
/**
 * Takes a full key, unlike `put` and `remove`, so it can also read outside the folder.
 */
const contentOf = async (Key: string) => {
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket, Key }));
  return await Body!.transformToString();
};
/** What is in the folder now, by name. */
const contents = async () => {
  const { Contents = [] } = await listPage(aws.client(), { Bucket, Prefix: prefix });
  const read = async (Key = '') => [Key.slice(prefix.length), await contentOf(Key)];
  return Object.fromEntries(await Promise.all(Contents.map(({ Key }) => read(Key))));
};
/** How many versions and delete markers there are. */
const countEntries = async () => {
  // Counts in the whole bucket, which reveals a write that happened twice even where the contents
  // look right.
  const { Versions = [], DeleteMarkers = [] } = await aws
    .client()
    .send(new ListObjectVersionsCommand({ Bucket, EncodingType: 'url' }));
  return [Versions.length, DeleteMarkers.length];
};
/**
 * Makes a plan, checks the parts a test cares about, and returns the function that executes it.
 * What a test does before calling that function happens between review and restore.
 */
const review = async (timestamp: string, more: Partial<RestorePlan> = {}) => {
  const plan = await session.api.timeTravelPlanRestore({ bucketName: Bucket, prefix, timestamp });
  if (!plan.success) throw new Error(plan.error);
  expect(plan).toMatchObject(more);
  const { planId } = plan;
  return () => session.api.timeTravelExecuteRestore({ bucketName: Bucket, planId, confirm: true });
};
/** Why some of the keys were left. */
const codesOf = async (run: ReturnType<typeof session.api.timeTravelExecuteRestore>) => {
  // Lanes finish in varying order and number, so the codes are reduced to the distinct ones. A run
  // that was refused as a whole has no `failed` and throws here.
  const outcome = await run;
  if (!('failed' in outcome)) throw new Error(outcome.error);
  return [...new Set(outcome.failed.map(({ code }) => code))];
};
const writes = () => aws.requests(({ operation = '' }) => /^(Copy|Put|Delete)Object$/.test(operation)).length;

test('a folder is again as it was, and a second restore writes nothing', async () => {
  // The empty name stands for the key "trips/" itself, and "../a" has to be taken literally rather
  // than resolved as a path.
  const names = [...oddNames, '', 'folder/', '../a'];
  for (const name of names) await put(name, `old ${name}`, { ContentType: 'text/old', Tagging: 'a=1' });
  await put('untouched', 'same');
  const then = await contents();
  const timestamp = await nextSecond();
  // Names at even positions are deleted and those at odd ones overwritten, so both ways of losing
  // the old state are covered.
  for (const [index, name] of names.entries()) await (index % 2 ? put(name, `new ${name}`) : remove(name));
  for (const name of lookalikes) await put(name, 'added');
  // "trips" without the slash lies outside the prefix "trips/", and the restore must not touch it.
  await aws.client().send(new PutObjectCommand({ Bucket, Key: 'trips', Body: 'elsewhere' }));

  // The one unchanged key is "untouched", which has had no new version since the timestamp.
  const counts = { restoreCount: names.length, deleteCount: lookalikes.length, unchanged: 1 };
  const execute = await review(timestamp, { ...counts, sameContentCount: 0 });
  const done = { success: true, failedCount: 0, failed: [], lacking: [], lackingCount: 0 };
  expect(await execute()).toEqual({
    ...done,
    restored: names.length,
    deleted: lookalikes.length,
    unchanged: 0,
  });
  expect(await contents()).toEqual(then);
  expect(await contentOf('trips')).toBe('elsewhere');
  // One event is expected per key, copies and deletions alike, with `done` rising by one each
  // time.
  const total = names.length + lookalikes.length;
  expect(session.events).toEqual(
    Array.from({ length: total }, (_, index) => [
      'timeTravel:restoreProgress',
      { bucketName: Bucket, done: index + 1, total },
    ]),
  );

  // Of one of them, only the description differs.
  await put('007', 'old 007', { Tagging: 'a=1' });
  // Drops the record of the first restore, so that the single write below can be counted.
  aws.reset();
  // The restored copies are newer than the timestamp, so the plan lists them again. Their content
  // matches, which `sameContentCount` shows, and execution finds that all but one need no write.
  const again = await review(timestamp, {
    restoreCount: names.length,
    sameContentCount: names.length,
    deleteCount: 0,
  });
  expect(await again()).toEqual({ ...done, restored: 1, deleted: 0, unchanged: names.length - 1 });
  expect(writes()).toBe(1);
  // The plan was used up by the call before, so the same ID is refused.
  expect(await again()).toMatchObject({ success: false, code: 'PlanUnknown' });
});

test('what somebody has written since the review is left as it is', async () => {
  for (const name of ['changed', 'deleted']) await put(name, 'old');
  const timestamp = await nextSecond();
  await put('changed', 'new');
  await remove('deleted');
  await put('added', 'new');
  await put('gone', 'new');
  const execute = await review(timestamp, { restoreCount: 2, deleteCount: 2 });
  // These writes come after the review. "unknown" is in no plan at all, so the restore has no
  // reason to look at it.
  for (const name of ['changed', 'deleted', 'added', 'unknown']) await put(name, 'precious');
  // Somebody else has already done what the plan wants for "gone", so it counts as unchanged and
  // not as a failure.
  await remove('gone');
  const failure = (name: string, action: string) => ({
    key: prefix + name,
    action,
    code: 'PreconditionFailed',
    error: expect.stringContaining('left as it is'),
  });
  // Keys run in parallel lanes, so the failures are compared without regard to their order.
  expect(await execute()).toMatchObject({
    success: false,
    restored: 0,
    deleted: 0,
    unchanged: 1,
    failedCount: 3,
    failed: expect.arrayContaining([
      failure('changed', 'copy'),
      failure('deleted', 'copy'),
      failure('added', 'delete'),
    ]),
  });
  const precious = Object.fromEntries(
    ['added', 'changed', 'deleted', 'unknown'].map((name) => [name, 'precious']),
  );
  expect(await contents()).toEqual(precious);
});

test.each([
  ['an answer that gets lost', { cutReplyAfter: 0, times: 1 }],
  // More often than the client itself retries.
  ['a server that is too busy for a while', { times: 4, status: 503, code: 'SlowDown' }],
])('%s keeps no key from its restore, and makes nothing happen twice', async (_, fault) => {
  await put('changed', 'old');
  const timestamp = await nextSecond();
  await put('changed', 'new');
  await put('added', 'new');
  const execute = await review(timestamp);
  // The fault is set for both kinds of write, so the copy and the delete marker each have to
  // survive it.
  for (const operation of ['CopyObject', 'DeleteObject']) aws.fault({ operation }, fault);
  // The client waits for a random part of some seconds before it retries.
  const random = vi.spyOn(Math, 'random').mockReturnValue(0);
  onTestFinished(() => random.mockRestore());
  expect(await execute()).toMatchObject({ success: true, restored: 1, deleted: 1 });
  // The four versions are two of "changed", one of "added" and one copy; the marker belongs to
  // "added". A repeated write would raise one of the numbers.
  expect(await countEntries()).toEqual([4, 1]);
});

test('who may not look at an object can still mark it as deleted', async () => {
  // Taken before anything exists, so the object written next is one that the plan deletes.
  const timestamp = await nextSecond();
  await put('added', 'secret');
  const execute = await review(timestamp);
  // A refused look must not be mistaken for an object that is gone: the marker still has to be
  // written, and exactly once.
  aws.fault({ operation: 'HeadObject' }, { status: 403 });
  expect(await execute()).toMatchObject({ success: true, deleted: 1 });
  expect(await countEntries()).toEqual([1, 1]);
});

test('versioning that was suspended since the review ends a restore', async () => {
  const names = Array.from({ length: 20 }, (_, index) => `${index}`);
  for (const name of names) await put(name, 'old');
  const timestamp = await nextSecond();
  for (const name of names) await put(name, 'new');
  const execute = await review(timestamp);
  await setVersioning('Suspended');
  const refusal = { success: false, code: 'VersioningSuspended', error: expect.stringContaining('new plan') };
  // The whole run is refused before its first key, so the answer has no list of failed keys.
  expect(await execute()).toEqual(refusal);
  expect(writes()).toBe(0);

  await setVersioning('Enabled');
  const half = await review(timestamp);
  // Five copies pass, and versioning is suspended while the next is under way. The guard has to
  // notice this in the middle of the run, and all failures must bear its code.
  aws.fault({ operation: 'CopyObject' }, { after: 5, times: 1, meanwhile: () => setVersioning('Suspended') });
  expect(await codesOf(half())).toEqual(['VersioningSuspended']);
  // What had begun before.
  expect(writes()).toBeLessThan(5 + 1 + 8);
});

test('a bucket that keeps no new versions is restored by those who know it', async () => {
  await put('changed', 'old');
  await put('deleted', 'old');
  await setVersioning('Suspended');
  // Written while versioning is suspended, so it gets the version ID "null". The later write with
  // versioning enabled adds a version beside it.
  await put('original', 'from before');
  const timestamp = await nextSecond();
  await setVersioning('Enabled');
  await put('original', 'later');
  await setVersioning('Suspended');
  // With versioning suspended, these writes take the place of any earlier "null" version of their
  // key, which is then lost.
  await put('changed', 'new');
  await put('added', 'new');
  await remove('deleted');
  const then = { changed: 'old', deleted: 'old', original: 'from before', added: 'new' };
  // "added" is not deleted: its "null" version may have replaced an older one, so nobody can tell
  // whether the key existed at that time. The plan reports it as overwritten instead.
  const sure = { versioningStatus: 'Suspended', restoreCount: 3, deleteCount: 0 } as const;
  const added = { count: 1, sampleKeys: [`${prefix}added`] };
  const execute = await review(timestamp, { ...sure, overwritten: added });
  expect(await execute()).toMatchObject({ success: true, restored: 3 });
  expect(await contents()).toEqual(then);

  // The version of that time is the newest one now, and has another time.
  const again = await review(timestamp, { restoreCount: 2, deleteCount: 0 });
  expect(await again()).toMatchObject({ success: true, restored: 0, unchanged: 2 });
  expect(await contents()).toEqual(then);

  const late = await review(timestamp);
  // The two keys of this plan then end differently: "changed" fails because of the new content,
  // and "deleted" already matches.
  await put('changed', 'precious');
  expect(await late()).toMatchObject({ failedCount: 1, unchanged: 1 });
  expect(await contentOf(`${prefix}changed`)).toBe('precious');
});

test.each(['Enabled', 'Suspended'] as const)(
  'what comes at the last moment stays, with versioning %s',
  async (status) => {
    await put('changed', 'old');
    const timestamp = await nextSecond();
    await put('changed', 'new');
    await put('added', 'new');
    // Switched after the writes, so "added" has a version ID of its own and can be planned for
    // deletion even where versioning is suspended.
    await setVersioning(status);
    const execute = await review(timestamp, { restoreCount: 1, deleteCount: 1 });
    // Each write by somebody else lands while the restore's own request is under way, too late for
    // the guard's look. The condition sent with the request has to stop it.
    aws.fault({ operation: 'CopyObject' }, { times: 1, meanwhile: () => put('changed', 'precious') });
    aws.fault({ operation: 'DeleteObject' }, { times: 1, meanwhile: () => put('added', 'precious') });
    const failure = { code: 'PreconditionFailed', error: expect.stringContaining('left as it is') };
    expect(await execute()).toMatchObject({ restored: 0, deleted: 0, failed: [failure, failure] });
    expect(await contents()).toEqual({ changed: 'precious', added: 'precious' });
  },
);

test('what is just being moved is left alone', async () => {
  const timestamp = await nextSecond();
  await put('moved', 'only copy');
  const execute = await review(timestamp, { deleteCount: 1 });
  // The job moves objects into the very folder being restored. To the plan, "moved" looks like an
  // addition to delete, although its source may be gone already.
  const [from, to] = ['elsewhere/', prefix].map((each) => ({
    endpoint: 'aws',
    bucketName: Bucket,
    prefix: each,
  })) as [Place, Place];
  const job = { jobId: '1', from, to, isMove: true, state: 'running' as const, remedy: '' };
  session.work.register({ name: 'moves', listJobPlaces: () => [job] });
  // The refusal covers the whole restore, not just the key concerned.
  expect(await execute()).toMatchObject({ success: false, code: 'UnfinishedMove' });
  expect(await contents()).toEqual({ moved: 'only copy' });
});

test('a restore belongs to who has reviewed it, and a second one completes what is left', async () => {
  const names = Array.from({ length: 30 }, (_, index) => `${index}`);
  for (const name of names) await put(name, `old ${name}`);
  const then = await contents();
  const timestamp = await nextSecond();
  for (const name of names) await put(name, 'new');
  await put('added', 'new');
  const execute = await review(timestamp);
  // The plan was made with the first connection's client, so it must not run under other keys,
  // even for the same bucket.
  session.signIn(other);
  expect(await execute()).toMatchObject({ success: false, code: 'ConnectionChanged' });
  expect(writes()).toBe(0);

  session.signIn(aws.credentials);
  const half = await review(timestamp);
  // The sign-in changes in the middle of the copies, so the remaining keys fail and the deletion
  // of "added" is not carried out either.
  aws.fault({ operation: 'CopyObject' }, { after: 10, times: 1, meanwhile: () => session.signIn(other) });
  expect(await codesOf(half())).toEqual(['ConnectionChanged']);
  // How many copies got through depends on the lanes, so the number is measured. If it is 12, the
  // next run has to copy the other 18.
  const copied = writes();

  session.signIn(aws.credentials);
  // All 30 keys are planned again, since their newest versions are later than the timestamp; those
  // already copied are recognised by their content.
  const rest = await review(timestamp, { restoreCount: 30, sameContentCount: copied, deleteCount: 1 });
  // Keys are renewed every hour.
  aws.fault(
    { operation: 'CopyObject' },
    { times: 1, meanwhile: () => session.renew({ ...aws.credentials }) },
  );
  expect(await rest()).toMatchObject({ success: true, restored: 30 - copied, unchanged: copied, deleted: 1 });
  expect(await contents()).toEqual(then);
});

test('the plan that was asked for last counts, also when one before it takes longer', async () => {
  await put('changed', 'old');
  const timestamp = await nextSecond();
  await put('changed', 'new');
  const slow = Promise.withResolvers<void>();
  // The first listing is held back until `slow` is resolved, which keeps the first plan unfinished
  // while a second one is made.
  aws.fault({ operation: 'ListObjectVersions' }, { times: 1, delay: slow.promise });
  const left = session.api.timeTravelPlanRestore({ bucketName: Bucket, timestamp });
  // Waits until the first request has reached its listing. Otherwise the delay could hit the
  // second plan instead.
  await expect.poll(() => aws.requests({ operation: 'ListObjectVersions' }).length).toBe(1);
  const execute = await review(timestamp);
  slow.resolve();
  // The older request ends after the newer plan is in place. Its own answer does not matter here,
  // but it must not displace that plan.
  await left;
  expect(await execute()).toMatchObject({ success: true, restored: 1 });
});

test('what cannot be copied is named by the drill and by the restore, which goes on', async () => {
  // S3 cannot copy an object of this storage class until it has been restored from the archive,
  // while newer versions of the same key stay readable.
  await put('archived', 'old', { StorageClass: 'GLACIER' });
  await put('changed', 'old');
  const timestamp = await nextSecond();
  for (const name of ['archived', 'changed', 'added']) await put(name, 'new');
  const moment = { bucketName: Bucket, prefix, timestamp };
  const failure = {
    key: `${prefix}archived`,
    code: 'InvalidObjectState',
    error: expect.stringContaining('archive'),
  };
  // No sample size is given, so the default of 20 applies and both copies of the plan are tried.
  // One failure is enough for `ready` to be false.
  expect(await session.api.timeTravelRunRecoveryDrill(moment)).toEqual({
    success: true,
    ready: false,
    sampled: 2,
    restoreCount: 2,
    deleteCount: 1,
    reversibleWrites: true,
    failures: [failure],
  });
  expect(writes()).toBe(0);
  const execute = await review(timestamp);
  // The archived key fails alone: the other copy and the deletion after it are still carried out.
  expect(await execute()).toMatchObject({
    success: false,
    restored: 1,
    deleted: 1,
    failed: [{ ...failure, action: 'copy' }],
  });
  expect(await contents()).toEqual({ archived: 'new', changed: 'old' });
});

test('a plan leaves alone what may have existed, as far as rules can be read', async () => {
  const timestamp = '2020-01-01T00:00:00Z';
  // Both keys appear after the timestamp. An older version of "a" would have become noncurrent in
  // 2020 and be long removed after 9 days, so its absence proves nothing. One of "b" would have
  // become noncurrent today and still be listed, so "b" is surely an addition.
  const [before, today] = ['2020-02-01T00:00:00Z', new Date().toISOString()];
  listVersions = () =>
    `<IsTruncated>false</IsTruncated>${onlyVersion('a', before)}${onlyVersion('b', today)}`;
  const Rule = { Status: 'Enabled', Filter: {}, NoncurrentVersionExpiration: { NoncurrentDays: 9 } } as const;
  await aws
    .client()
    .send(new PutBucketLifecycleConfigurationCommand({ Bucket, LifecycleConfiguration: { Rules: [Rule] } }));
  const uncertain = { count: 1, sampleKeys: [`${prefix}a`] };
  await review(timestamp, {
    toDelete: [`${prefix}b`],
    uncertain,
    forgottenAfterDays: 9,
    rulesUnknown: undefined,
  });
  const fault = { status: 403, code: 'AccessDenied', message: 'No.' };
  // Without the rules nothing speaks for a removed version, so both keys are planned for deletion,
  // and the plan passes on the message that says why the rules are unknown.
  aws.fault({ operation: 'GetBucketLifecycleConfiguration' }, fault);
  await review(timestamp, { deleteCount: 2, uncertain: undefined, rulesUnknown: 'No.' });
});

test('nothing is restored after half a look', async () => {
  const timestamp = '2026-01-01T00:00:00Z';
  // Each page holds 1000 versions and announces another, starting where the last one ended, so the
  // listing has no end. The scan stops by its own cap, after 200 pages.
  listVersions = (from) => {
    const versions = Array.from({ length: 1000 }, (_, index) => onlyVersion(from + index, timestamp));
    return `<IsTruncated>true</IsTruncated><NextKeyMarker>${from + 1000}</NextKeyMarker>${versions.join('')}`;
  };
  // The plan itself succeeds and says that it is truncated; execution and drill are what refuse
  // it.
  const execute = await review(timestamp, { truncated: true, totalScanned: 200_000 });
  const refusal = { success: false, code: 'ScanTruncated' };
  expect(await execute()).toMatchObject(refusal);
  const moment = { bucketName: Bucket, timestamp };
  expect(await session.api.timeTravelRunRecoveryDrill(moment)).toMatchObject(refusal);
  expect(writes()).toBe(0);
});

// Each row changes a sound request and names the expected refusal. The row with both an empty
// bucket and no confirmation also fixes the order: the bucket is checked first. An unchanged
// request to execute fails as well, because it names no plan.
test.each([
  ['timeTravelPlanRestore', { timestamp: undefined }, 'InvalidParameter: timestamp is required'],
  ['timeTravelPlanRestore', { timestamp: 'yesterday' }, 'InvalidParameter: Invalid timestamp format.'],
  ['timeTravelPlanRestore', { bucketName: 'unversioned' }, /^VersioningNotEnabled: Time-travel requires/],
  [
    'timeTravelExecuteRestore',
    { bucketName: '', confirm: false },
    'InvalidParameter: bucketName is required',
  ],
  ['timeTravelExecuteRestore', { confirm: false }, /^ConfirmationRequired: Restore is destructive — pass/],
  ['timeTravelExecuteRestore', {}, /^PlanUnknown: /],
  ['timeTravelRunRecoveryDrill', { timestamp: '5', sampleSize: 0 }, /: Valid bucketName and timestamp are/],
  ['timeTravelRunRecoveryDrill', { sampleSize: 2.5 }, /: sampleSize must be an integer between 1 and 100$/],
  ['timeTravelRunRecoveryDrill', { sampleSize: 101 }, /^InvalidParameter: sampleSize must be/],
] as const)('%s refuses %j', async (name, change, reason) => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'unversioned' }));
  const request = session.api[name] as (input: object) => Promise<CodedFailure>;
  const sound = { bucketName: Bucket, timestamp: '2026-01-01T00:00:00Z', confirm: true };
  // `change` is spread last, so an undefined value in a row removes the sound one.
  const { success, code, error } = await request({ ...sound, ...change });
  expect([success, `${code}: ${error}`]).toEqual([false, expect.stringMatching(reason)]);
});
