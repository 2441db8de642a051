/*
 * Drives cross-profile transfer jobs through their API and checks what they leave behind:
 * counters, failures, warnings, requests sent to S3 and files in the user data folder. A test
 * launches a program on a folder, starts a job from a request, polls until it rests in a status,
 * then pauses, resumes, retries or cancels it. A second program on the same folder, or on a copy
 * of it, plays a restart or a kill. Some tests let the real transfer talk to the S3 test service
 * with faults set on it; others use a scripted transfer that records keys and can hold or fail
 * them.
 */
import { cpSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  type BucketVersioningStatus,
  CreateBucketCommand,
  ListMultipartUploadsCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type {
  CrossProfileJobState,
  CrossProfileTransferRequest,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { nextSecond } from '../../../../test/support/nextSecond.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { storesIn } from '../../testing/testStores.ts';
import { transferObject } from '../object/transferObject.ts';
import { TestTransfers } from '../testTransfers.ts';
import type { TransferItem } from '../transferItem.ts';
import type { TransferWork } from './transferWork.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
beforeEach(() => aws.client().send(new CreateBucketCommand({ Bucket: 'backup' })));

/**
 * The answers come in the order of the keys, but the writes run side by side. Bodies are one byte
 * long, so five copied objects make transferredBytes 5.
 */
const put = (keys: string[]) =>
  Promise.all(
    keys.map((Key) => aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body: 'x' }))),
  );
/**
 * Given to a program as its preflight, this lets a job start whatever the buckets would answer, so
 * that a refused HeadObject shows up in the objects and not in the check before them.
 */
const passed: CrossProfilePreflightResult = {
  success: true,
  checks: [],
  warnings: [],
  recommendedStrategy: 'relay',
  estimated: { exact: false },
};

/** Transfers that only note what they would do, and wait or fail where a test says so. */
class Objects {
  /**
   * Keys in the order in which their transfer began. One that is resumed appears again, so tests
   * empty the array in place before they look at the next run.
   */
  readonly taken: string[] = [];
  /**
   * A key without an entry does not wait: get gives undefined, and Promise.race goes on at once
   * with a value that is no promise.
   */
  readonly held = new Map<string, Promise<void>>();
  /**
   * These keys fail only after their upload has been noted, so a failure leaves something half
   * sent that a retry can take over or a cancel has to drop.
   */
  readonly failing = new Set<string>();
  readonly dropped: string[] = [];
  isOffline = false;

  readonly work: Partial<TransferWork> = {
    preflight: async () => passed,
    // An upload is noted only when the earlier steps hold none, so a resumed object goes on with
    // the one it has. Between that note and the one for the copy the transfer can be held, aborted
    // or made to fail; in these three cases the upload stays open in the journal, which is what
    // hasUnfinishedUploads reports.
    transferObject: async ({ job, signal }, { key, prior = [] }, note) => {
      this.taken.push(key);
      if (!prior.some(({ s }) => s === 'upload')) note({ k: key, s: 'upload' });
      // Rejects when the job's signal aborts. Without it, a key held by a promise that never
      // settles would keep a pause, a cancel or a sign-out waiting for good.
      const stopped = new Promise((_, reject) => signal.addEventListener('abort', reject));
      await Promise.race([this.held.get(key), stopped]);
      if (this.failing.has(key)) throw new Error('No.');
      note({ k: key, s: 'copied', z: 7 });
      if (job.operation === 'move') note({ k: key, s: 'removed' });
    },
    dropUploads: async (_destination, { key }: TransferItem, note) => {
      // Thrown before anything is noted, so the upload still counts as open and a later cancel can
      // try again.
      if (this.isOffline) throw new Error('No network.');
      this.dropped.push(key);
      note({ k: key, s: 'dropped' });
    },
  };
}

/**
 * Passing the folder of an earlier program starts a new one on what that left behind. Both
 * accounts have the same credentials and differ only by name, and a test that keeps its own
 * accounts object can remove one while the program runs.
 */
const launch = (
  { work = {} }: Partial<Objects>,
  userDataFolder = temporaryFolder(),
  accounts: ConstructorParameters<typeof TestTransfers>[0]['accounts'] = {
    ada: aws.credentials,
    bob: aws.credentials,
  },
) => new TestTransfers({ userDataFolder, accounts, work });
/**
 * The changes replace whole fields: a test that gives options loses the concurrency of 1 unless it
 * repeats it. That 1 is what makes the order of taken keys predictable. The prefixes turn a/1 into
 * z/1.
 */
const request = (changes: Partial<CrossProfileTransferRequest> = {}): CrossProfileTransferRequest => ({
  operation: 'copy',
  strategy: 'auto',
  source: { accountId: 'ada', bucket: 'photos', prefix: 'a/' },
  destination: { accountId: 'bob', bucket: 'backup', prefix: 'z/' },
  options: { concurrency: 1 },
  ...changes,
});
/**
 * Only for a status in which the job stays for a while: one that passes between two polls is
 * missed, and the job is read once more after the poll has matched.
 */
const standing = async (program: TestTransfers, id: string, status: CrossProfileJobState) => {
  await expect.poll(async () => (await program.find(id))?.status).toBe(status);
  return (await program.find(id))!;
};

test.each(['listed', 'chosen'])(
  'a move of %s objects goes on after a pause and after a kill, and counts nothing twice',
  async (way) => {
    const keys = [1, 2, 3, 4, 5, 6].map((name) => `a/${name}`);
    await put(keys);
    // Has no limit on how often it applies, so a/2 fails in whichever program gets to it.
    aws.fault({ operation: 'HeadObject', key: 'a/2' }, { status: 403, code: 'AccessDenied' });
    /** Holds up the removal of an object until the returned function is called. */
    const hold = (key: string) => {
      const held = Promise.withResolvers<void>();
      // Works once and must be set before the job reaches the object. The copy has then been made
      // and the original is still there, the most delicate moment of a move.
      aws.fault({ operation: 'DeleteObject', key }, { delay: held.promise, times: 1 });
      return held.resolve;
    };
    const removed = () => aws.requests('DeleteObject').map(({ key }) => key);
    const folder = temporaryFolder();
    await using killed = launch({}, folder);
    let release = hold('a/3');
    const { id, status } = await killed.start(
      request({ operation: 'move', ...(way === 'chosen' && { keys }) }),
    );
    expect(status).toBe('queued');
    await expect.poll(removed).toContain('a/3');
    expect(await killed.api.crossProfileTransferPause(id)).toMatchObject({ job: { status: 'pausing' } });
    release();
    // The object in hand is finished before the job rests: a/1 and a/3 are copied, a/2 has failed,
    // and a/4 has not begun.
    const counted = { copiedObjects: 2, failedObjects: 1 };
    expect(await standing(killed, id, 'paused')).toMatchObject(counted);

    release = hold('a/5');
    await killed.api.crossProfileTransferResume(id);
    await expect.poll(removed).toContain('a/5');
    const later = temporaryFolder();
    // Taken while the removal of a/5 hangs, this is what a kill would leave on the disk: a/5 is
    // known as copied but not yet as removed.
    cpSync(folder, later, { recursive: true });
    // Its last request still gets through.
    release();
    // The first program has to stand still before the second begins, or both would work through
    // the same buckets and a/6 could be copied twice.
    await killed.work.suspend();

    await using program = launch({}, later);
    expect(await program.find(id)).toMatchObject({
      status: 'interrupted',
      error: 'The app closed before this transfer finished. Review and resume it.',
    });
    await program.api.crossProfileTransferResume(id);
    // The six are five copied and one failed. For a/5 the second program finds the original
    // already gone, since the held request got through, and still has to count it once as copied
    // and once as deleted.
    expect(await standing(program, id, 'completed-with-errors')).toMatchObject({
      processedObjects: 6,
      copiedObjects: 5,
      deletedObjects: 5,
      failedObjects: 1,
      transferredBytes: 5,
    });
    expect(await program.api.crossProfileTransferGet(id)).toMatchObject({ failures: [{ key: 'a/2' }] });
    // Covers both programs. That z/5 is there once shows that the second one went by the journal
    // and did not copy again.
    expect(aws.requests('CopyObject').map(({ key }) => key)).toEqual(['z/1', 'z/3', 'z/4', 'z/5', 'z/6']);
  },
);

test.each([
  ['a folder', {}],
  ['chosen objects', { keys: ['a/1', 'a/2'] }],
])('a move of %s is not taken back while it is under way', async (_, chosen) => {
  await put(['a/1', 'a/2', 'a/3']);
  const objects = new Objects();
  const held = Promise.withResolvers<void>();
  objects.held.set('a/2', held.promise);
  await using program = launch(objects);
  const { source, destination, ...rest } = request({ operation: 'move' });
  const { id } = await program.start({ ...rest, source, destination, ...chosen });
  await expect.poll(() => objects.taken).toContain('a/2');
  // Has no keys even when the first move was of chosen objects, so it is a move of the whole
  // folder back in both cases.
  const back = { ...rest, source: destination, destination: source };
  const running =
    'The move of s3://photos/a/ to s3://backup/z/ is still running and works in the same folders. Wait until it has finished: Transfers shows how far it is.';
  await expect(program.start(back)).rejects.toThrow(running);
  // A copy back is refused as well: it would write into the folder from which the move is still
  // removing.
  await expect(program.start({ ...back, operation: 'copy' })).rejects.toThrow(running);
  expect(await program.api.crossProfileTransferPreflight(back)).toMatchObject({
    success: false,
    error: running,
    checks: [{ status: 'fail', detail: running }],
  });
  // Others from the same folder to the same one do not concern it.
  const other = await program
    .start({ ...rest, source, destination, keys: ['a/4'] })
    .catch(({ message }) => message);
  // With chosen objects, a/4 is none of those being moved and its job may run. A move of the
  // folder takes in whatever is under a/, so there the second job is refused and the catch has
  // turned the error into its message.
  if ('keys' in chosen) await standing(program, other.id, 'completed');
  else expect(other).toBe(running);

  await program.api.crossProfileTransferPause(id);
  await standing(program, id, 'paused');
  // A paused move still bars the way back, with other advice: waiting would not help here.
  await expect(program.start(back)).rejects.toThrow('Resume or cancel it in Transfers first.');
  // Has to come before the resume, because a/2 is taken again and would wait on the same promise.
  held.resolve();
  await program.api.crossProfileTransferResume(id);
  await standing(program, id, 'completed');
  await standing(program, (await program.start(back)).id, 'completed');
});

test('who has an object open hears where it has moved, unless only another account can reach it there', async () => {
  const [{ ETag: eTag } = {}] = await put(['a/1']);
  await using program = launch({});
  const onObjectMoved = vi.fn();
  program.work.register({ name: 'open objects', onObjectMoved });
  // The first round moves a/1 within ada's reach and is announced. The second puts a/2 under bob,
  // which the holder of the open object could not follow, so the listener must stay at one call.
  for (const accountId of ['ada', 'bob']) {
    const destination = { accountId, bucket: 'backup', prefix: 'z/' };
    const { id } = await program.start(request({ operation: 'move', destination }));
    await standing(program, id, 'completed');
    await put(['a/2']);
  }
  expect(onObjectMoved).toHaveBeenCalledExactlyOnceWith({
    endpoint: 'aws',
    from: { bucketName: 'photos', key: 'a/1', eTag },
    to: { bucketName: 'backup', key: 'z/1', eTag },
  });
});

test('without its account a transfer fails as a whole, and goes on once that is back', async () => {
  await put(['a/1', 'a/2', 'a/3']);
  const bob = aws.credentials;
  const accounts: Record<string, typeof bob> = { ada: bob, bob };
  await using program = launch({}, temporaryFolder(), accounts);
  // The account vanishes while the first copy is under way, after the job has passed its checks at
  // the start.
  aws.fault(
    { operation: 'CopyObject', key: 'z/1' },
    { times: 1, meanwhile: () => Reflect.deleteProperty(accounts, 'bob') },
  );
  const { id } = await program.start(request());
  // No object is to blame, so none is written down as failed. If a/1 were, the resumed job could
  // not end with three copied.
  expect(await standing(program, id, 'failed')).toMatchObject({
    error: 'Saved source or destination profile was not found.',
    failedObjects: 0,
  });
  accounts.bob = bob;
  await program.api.crossProfileTransferResume(id);
  expect(await standing(program, id, 'completed')).toMatchObject({ processedObjects: 3, copiedObjects: 3 });
});

test('a job says which way its objects go by now', async () => {
  await put(['a/1']);
  // Refuses the copies within S3, so the job has to change from direct to relay on its way. The
  // pushed updates keep the earlier value, the job itself the later one.
  aws.fault('CopyObject', { status: 403, code: 'AccessDenied' });
  await using program = launch({});
  const { id } = await program.start(request());
  expect(await standing(program, id, 'completed')).toMatchObject({ resolvedStrategy: 'relay' });
  expect(program.pushed.map(({ resolvedStrategy }) => resolvedStrategy)).toContain('direct');
});

test('a large object goes on with the parts that are missing, and a cancelled one leaves none', async () => {
  const MiB = 1024 ** 2;
  // Small enough to make parts of an 11 MiB object: it is above the 6 MiB for a single copy and is
  // cut into 5, 5 and 1 MiB.
  const limits = { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 100 };
  const work: Objects['work'] = {
    transferObject: (run, item, note) => transferObject({ ...run, limits }, item, note),
  };
  const Body = Buffer.alloc(11 * MiB, 'film');
  for (const Key of ['a/1', 'a/2'])
    await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body }));
  const uploads = async () =>
    (await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'backup' }))).Uploads ?? [];
  const folder = temporaryFolder();
  await using program = launch({ work }, folder);
  let held = Promise.withResolvers<void>();
  // Lets two parts through and holds the third, so the pause falls in the middle of z/1.
  aws.fault('UploadPartCopy', { after: 2, times: 1, delay: held.promise });
  const { id } = await program.start(request());
  const journal = join(folder, 'transfer-journals', `${id}.journal.ndjson`);
  // Waits for the journal and not for the requests, because a resume can only skip parts that were
  // written down.
  await expect.poll(() => readFileSync(journal, 'utf8').match(/"s":"part"/g)).toHaveLength(2);
  await program.api.crossProfileTransferPause(id);
  held.resolve();
  expect(await standing(program, id, 'paused')).toMatchObject({
    copiedObjects: 0,
    hasUnfinishedUploads: true,
  });
  const [{ UploadId: uploadId } = {}, ...others] = await uploads();
  expect(others).toEqual([]);
  expect(await program.work.listHalfUploads()).toMatchObject([{ bucket: 'backup', key: 'z/1', uploadId }]);

  // Clears the faults and also the recorded requests, so that the count for z/1 below covers the
  // resumed run alone.
  aws.reset();
  held = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPartCopy', key: 'z/2' }, { delay: held.promise });
  await program.api.crossProfileTransferResume(id);
  await expect.poll(async () => (await program.find(id))?.copiedObjects).toBe(1);
  // Two of the three parts were in the journal, so one is left to send.
  expect(aws.requests({ operation: 'UploadPartCopy', key: 'z/1' })).toHaveLength(1);
  await expect.poll(uploads).toHaveLength(1);
  // Not awaited yet: the cancel is asked for while z/2 still has a part on its way, and the upload
  // must be gone even so. The finished z/1 stays.
  const cancelled = program.api.crossProfileTransferCancel(id);
  held.resolve();
  expect(await cancelled).toMatchObject({ job: { status: 'canceled', copiedObjects: 1 } });
  expect(await uploads()).toEqual([]);
});

test('a retry takes over all that has failed with what is half sent, and a cancelled one leaves nothing', async () => {
  const keys = ['a/1', 'a/2', 'a/3'];
  const objects = new Objects();
  for (const key of keys.slice(1)) objects.failing.add(key);
  const folder = temporaryFolder();
  await using program = launch(objects, folder);
  const { id } = await program.start(request({ keys }));
  expect(await standing(program, id, 'completed-with-errors')).toMatchObject({
    failedObjects: 2,
    totalObjects: 3,
    hasUnfinishedUploads: true,
  });
  // The job has ended, but clearing it away would lose the only record of its two open uploads.
  expect(await program.api.crossProfileTransferClearFinished()).toEqual({ success: true, removed: 0 });

  objects.taken.splice(0);
  // Keeps the retry busy on a/3, so that there is something to cancel, while a/2 now succeeds.
  objects.held.set('a/3', new Promise(() => {}));
  objects.failing.delete('a/2');
  // Two calls at the same time, as from a double click, must give one job: two would send the same
  // objects and share their uploads.
  const retries = [1, 2].map(() => program.api.crossProfileTransferRetryFailures(id));
  const [reply, again] = await Promise.all(retries);
  if (!reply?.success) throw new Error(reply?.error);
  expect(again).toMatchObject({ job: { id: reply.job.id } });
  const retry = reply.job.id;
  expect(reply.job).toMatchObject({ firstJobId: id, totalObjects: 2, failedObjects: 0 });
  expect(await program.find(id)).toMatchObject({ status: 'completed-with-errors' });
  // The uploads now belong to the retry. If both jobs held them, cancelling one would pull them
  // away from the other.
  expect(await program.find(id)).not.toHaveProperty('hasUnfinishedUploads');
  await expect.poll(() => objects.taken).toEqual(['a/2', 'a/3']);

  objects.isOffline = true;
  // The uploads could not be dropped, so the job does not count as cancelled. It rests as paused
  // and keeps them on record for another try.
  expect(await program.api.crossProfileTransferCancel(retry)).toMatchObject({
    job: {
      status: 'paused',
      error:
        'Cancellation was requested, but multipart cleanup is still pending. Retry Cancel when connectivity is restored.',
      hasUnfinishedUploads: true,
    },
  });
  expect(await program.api.crossProfileTransferCancel(retry)).toMatchObject({
    job: {
      error: 'Cancellation cleanup is still pending: No network.',
    },
  });
  objects.isOffline = false;
  expect(await program.api.crossProfileTransferCancel(retry)).toMatchObject({ job: { status: 'canceled' } });
  // Only a/3 is dropped, and once: the upload of a/2 ended with its copy, and the two offline
  // attempts noted nothing.
  expect(objects.dropped).toEqual(['a/3']);
  expect(await program.api.crossProfileTransferClearFinished()).toEqual({ success: true, removed: 2 });
  expect(readdirSync(join(folder, 'transfer-journals'))).toEqual([]);
});

test('a retry replaces no more than the user has agreed to', async () => {
  await put(['a/1', 'a/2']);
  const write = (Key: string, Body: string) =>
    aws.client().send(new PutObjectCommand({ Bucket: 'backup', Key, Body }));
  const { ETag } = await write('z/2', 'old');
  // What the user saw on review: null for z/1 means that nothing was there, and z/2 had the ETag
  // of the old body.
  const reviewedDestination = { bucket: 'backup', etags: { 'z/1': null, 'z/2': ETag! } };
  const options = { conflictPolicy: 'overwrite', reviewedDestination } as const;
  aws.fault('HeadObject', { status: 403, code: 'AccessDenied' });
  await using program = launch({ work: { preflight: async () => passed } });
  const { id } = await program.start(request({ keys: ['a/1', 'a/2'], options }));
  expect(await standing(program, id, 'completed-with-errors')).toMatchObject({ failedObjects: 2 });

  aws.reset();
  await write('z/1', 'of a colleague');
  const retry = await program.api.crossProfileTransferRetryFailures(id);
  if (!retry.success) throw new Error(retry.error);
  // The retry keeps the reviewed state of the first job. z/1 has appeared since and is skipped;
  // z/2 still has the ETag that was agreed to and is replaced.
  expect(await standing(program, retry.job.id, 'completed')).toMatchObject({
    copiedObjects: 1,
    skippedObjects: 1,
    warnings: ['Skipped z/1: the destination changed since review, so it was not overwritten.'],
  });
});

test('a folder that overwrites leaves what somebody has saved since it began, also when it is tried again', async () => {
  await put(['a/1', 'a/2']);
  const write = (Key: string) =>
    aws.client().send(new PutObjectCommand({ Bucket: 'backup', Key, Body: 'of a colleague' }));
  await Promise.all(['z/1', 'z/2'].map(write));
  // Limited to the source bucket, so both objects fail while the destination can still be looked
  // at.
  aws.fault({ operation: 'HeadObject', bucket: 'photos' }, { status: 403, code: 'AccessDenied' });
  await using program = launch({ work: { preflight: async () => passed } });
  const { id } = await program.start(request({ options: { conflictPolicy: 'overwrite' } }));
  const { begunAt } = await standing(program, id, 'completed-with-errors');

  aws.reset();
  // S3 gives the time of a change in whole seconds. A write in the same second in which the job
  // began could not be told from one before it, so the colleague saves clearly later.
  while (Date.now() <= Date.parse(begunAt!)) await nextSecond();
  await nextSecond();
  await write('z/1');
  const retry = await program.api.crossProfileTransferRetryFailures(id);
  if (!retry.success) throw new Error(retry.error);
  // The retry has to measure against the beginning of the first job. Its own comes after the
  // colleague's write, and by that z/1 would look old and be overwritten. z/2 dates from before
  // both and is replaced.
  expect(await standing(program, retry.job.id, 'completed')).toMatchObject({
    copiedObjects: 1,
    skippedObjects: 1,
    warnings: ['Skipped z/1: the destination changed since the transfer began, so it was not overwritten.'],
  });
});

test('a sign-out and the end of the program pause what runs, and what the user has paused or cancelled stays so', async () => {
  const objects = new Objects();
  objects.held.set('a/1', new Promise(() => {}));
  const folder = temporaryFolder();
  // Not bound with await using, since the test ends this program itself with suspend before the
  // next one opens the folder.
  const program = launch(objects, folder);
  const begin = async () => {
    objects.taken.splice(0);
    const { id } = await program.start(request({ keys: ['a/1'] }));
    await expect.poll(() => objects.taken).toEqual(['a/1']);
    return id;
  };
  const paused = await begin();
  expect(program.work.describeWork()).toEqual([
    { phrase: 'bucket transfers', rank: 5, outcome: 'Bucket transfers can be resumed later.' },
  ]);
  await program.api.crossProfileTransferPause(paused);
  await standing(program, paused, 'paused');
  expect(program.work.describeWork()).toEqual([]);

  const signedOut = await begin();
  const cancelled = await begin();
  // Left running on purpose: the sign-out comes while the cancel is under way and must not turn
  // the job into an interrupted one.
  void program.api.crossProfileTransferCancel(cancelled);
  await program.work.stop();
  program.work.verifyStopped();
  // A stop is not the end of the program: a new job can begin afterwards, and it is the one that
  // suspend interrupts.
  const closed = await begin();
  await program.work.suspend();
  const stopped = {
    status: 'interrupted',
    error: 'Stopped before finishing. Resume it to go on where it was.',
    hasUnfinishedUploads: true,
  };
  await using next = launch(objects, folder);
  expect(await next.find(paused)).toMatchObject({ status: 'paused' });
  expect(await next.find(cancelled)).toMatchObject({ status: 'canceled' });
  // Three other jobs have an open upload for the same key, but only the cancelled one drops its
  // own.
  expect(objects.dropped).toEqual(['a/1']);
  for (const id of [signedOut, closed]) expect(await next.find(id)).toMatchObject(stopped);

  // An empty map holds nothing up, so the resumed job runs through.
  objects.held.clear();
  await next.api.crossProfileTransferResume(signedOut);
  await standing(next, signedOut, 'completed');
});

test('jobs that cannot be read keep nobody from signing out', async () => {
  const folder = temporaryFolder();
  // Half a JSON text, so the list cannot be read. That is reported to whoever asks for the list,
  // but stop must still resolve.
  writeFileSync(join(folder, 'cross-profile-transfer-jobs-v1.json'), '{');
  await using program = launch({}, folder);
  expect(await program.api.crossProfileTransferList()).toMatchObject({ success: false });
  await program.work.stop();
});

test('a transfer whose account is gone, or whose files are damaged, can be cancelled', async () => {
  const objects = new Objects();
  objects.held.set('a/1', new Promise(() => {}));
  const folder = temporaryFolder();
  const accounts: Record<string, typeof aws.credentials> = { ada: aws.credentials, bob: aws.credentials };
  await using program = launch(objects, folder, accounts);
  const pause = async () => {
    objects.taken.splice(0);
    const { id } = await program.start(request({ keys: ['a/1'] }));
    await expect.poll(() => objects.taken).toEqual(['a/1']);
    await program.api.crossProfileTransferPause(id);
    await standing(program, id, 'paused');
    return id;
  };
  // Evaluated one after the other, which the helper needs: both jobs take a/1 and share the array
  // of taken keys.
  const [damaged, orphaned] = [await pause(), await pause()];
  writeFileSync(join(folder, 'transfer-journals', `${damaged}.chosen.ndjson`), '{"key":"a');
  Reflect.deleteProperty(accounts, 'bob');
  using _ = vi.spyOn(console, 'error').mockReturnValue();
  // Bob is missing for both jobs, yet the first reports the damage, so that reason goes first.
  // Neither can have its uploads dropped; the cancel goes through all the same and a warning says
  // what may be left.
  for (const [id, reason] of [
    [damaged, 'What is kept of this transfer on this computer is damaged.'],
    [orphaned, 'Saved source or destination profile was not found.'],
  ] as const)
    expect(await program.api.crossProfileTransferCancel(id)).toMatchObject({
      job: {
        status: 'canceled',
        warnings: [
          `${reason} Parts of unfinished copies may still be in backup, and cost money until they are removed.`,
        ],
      },
    });
});

test('a migration that was killed right before its source bucket was gone is complete', async () => {
  await put(['a/1', 'a/2']);
  const [folder, later] = [temporaryFolder(), temporaryFolder()];
  await using killed = launch({}, folder);
  // The folder is copied when the request to delete the bucket arrives. By then the objects are
  // moved, but the job is not yet marked as completed.
  aws.fault('DeleteBucket', { meanwhile: () => cpSync(folder, later, { recursive: true }) });
  const options = { deleteSourceBucketWhenEmpty: true };
  const { id } = await killed.start(request({ operation: 'migrate-bucket', options }));
  await standing(killed, id, 'completed');
  const [copy] = aws.requests('CopyObject');
  expect(copy?.headers['x-amz-source-expected-bucket-owner']).toBe('123456789012');

  await using program = launch({}, later);
  await program.api.crossProfileTransferResume(id);
  // The bucket is gone when this program looks for it. After a migration that had come this far it
  // means success, and the counters come from the journal.
  expect(await standing(program, id, 'completed')).toMatchObject({ copiedObjects: 2, deletedObjects: 2 });
});

test('only profiles that a job changes must not be read-only', async () => {
  await using program = launch(new Objects());
  program.workbench.profiles.setReadOnly('ada', true);
  const keys = ['a/1'];
  // A move removes from the source, so ada must be writable. The copy below only reads there and
  // is let through with the same setting.
  expect(await program.api.crossProfileTransferStart(request({ operation: 'move', keys }))).toEqual({
    success: false,
    error:
      'The source profile “ada” is read-only in Corvane. Turn read-only off for it in Operate → Guardrails, then try again.',
    code: 'READ_ONLY_PROFILE',
    profile: 'ada',
    role: 'source',
  });
  // The refusal comes before anything is stored, so no job is left in the list.
  expect(await program.api.crossProfileTransferList()).toEqual({ success: true, jobs: [] });
  const { id } = await program.start(request({ keys }));
  await standing(program, id, 'completed');
});

test('jobs of earlier versions go on with what they had left, and drop their uploads', async () => {
  await put(['a/1', 'a/2', 'a/3', 'a/4']);
  const folder = temporaryFolder();
  const { operation, source, destination, options } = request();
  // splitFormerJob takes the failure out of processedObjects, 2 - 1 = 1, and writing a/2 down as
  // failed brings it back to 2. Without that step it would be counted twice.
  const former = (id: string, changes: object) => ({
    id,
    operation,
    requestedStrategy: 'auto',
    source,
    destination,
    options: { ...options, conflictPolicy: 'keep-both', versionMode: 'current' },
    status: 'running',
    createdAt: '2026-01-01T00:00:00.000Z',
    updatedAt: '2026-01-02T00:00:00.000Z',
    processedObjects: 2,
    copiedObjects: 1,
    skippedObjects: 0,
    deletedObjects: 0,
    failedObjects: 1,
    transferredBytes: 5,
    failures: [{ key: 'a/2', error: 'Refused.', at: '2026-01-02T00:00:00.000Z' }],
    warnings: [],
    checkpoint: {},
    ...changes,
  });
  // Belongs to the failed a/2, so splitFormerJob hands it to that failure as a step and the job
  // shows unfinished uploads.
  const upload = {
    sourceKey: 'a/2',
    destinationKey: 'z/2-12345678',
    uploadId: 'half',
    partSize: 5,
    parts: [],
    strategy: 'relay',
    status: 'cleanup-required',
  };
  storesIn(folder)
    .settings('cross-profile-transfer-jobs-v1')
    .set({
      version: 1,
      jobs: [
        former('xfer_chosen', {
          keys: ['a/1', 'a/2', 'a/3'],
          keepBothSuffix: '12345678',
          checkpoint: { completedExplicitKeys: ['a/1'], multipartUploads: { x: upload } },
        }),
        former('xfer_listed', { checkpoint: { lastKey: 'a/2' } }),
      ],
    });

  const objects = new Objects();
  await using program = launch(objects, folder);
  expect(await program.api.crossProfileTransferList()).toMatchObject({
    jobs: [
      { id: 'xfer_chosen', status: 'interrupted', totalObjects: 3, hasUnfinishedUploads: true },
      { id: 'xfer_listed', status: 'interrupted', failedObjects: 1 },
    ],
  });
  // The listed job goes on after its last key a/2 with a/3 and a/4: 2 + 2 = 4. Of the three chosen
  // keys a/1 is complete and a/2 has failed, which leaves a/3: 2 + 1 = 3.
  for (const [id, taken, processedObjects] of [
    ['xfer_listed', ['a/3', 'a/4'], 4],
    ['xfer_chosen', ['a/3'], 3],
  ] as const) {
    objects.taken.splice(0);
    await program.api.crossProfileTransferResume(id);
    expect(await standing(program, id, 'completed-with-errors')).toMatchObject({
      processedObjects,
      failedObjects: 1,
    });
    expect(objects.taken).toEqual(taken);
    expect(await program.api.crossProfileTransferGet(id)).toMatchObject({
      failures: [{ key: 'a/2', error: 'Refused.' }],
    });
  }
  // Even a job that has ended can be cancelled while it has an open upload, here the one that came
  // with the former record.
  expect(await program.api.crossProfileTransferCancel('xfer_chosen')).toMatchObject({
    job: { status: 'canceled' },
  });
  expect(objects.dropped).toEqual(['a/2']);
});

test('a history moves only to where it is kept', async () => {
  const setVersioning = (Bucket: string, Status: BucketVersioningStatus) =>
    aws.client().send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status } }));
  await setVersioning('photos', 'Enabled');
  await setVersioning('backup', 'Suspended');
  // Three rounds, one after the other, give both keys three versions: six in all.
  for (const _ of 'abc') await put(['a/1', 'a/2']);
  await aws.client().send(new PutObjectCommand({ Bucket: 'backup', Key: 'other' }));
  await using program = launch({});
  const { id } = await program.start(
    request({
      operation: 'migrate-bucket',
      options: { versionMode: 'all', deleteSourceBucketWhenEmpty: true },
    }),
  );
  // With versioning suspended, a new write would replace the one before it and the history would
  // be lost, so the job fails before it copies or removes anything.
  expect(await standing(program, id, 'failed')).toMatchObject({
    error: expect.stringContaining('keeps no new versions'),
    copiedObjects: 0,
  });
  await setVersioning('backup', 'Enabled');
  await program.api.crossProfileTransferResume(id);
  // Versions are counted here, not keys: two keys with three versions make six copied and six
  // deleted.
  expect(await standing(program, id, 'completed')).toMatchObject({
    processedObjects: 6,
    copiedObjects: 6,
    deletedObjects: 6,
  });
});
