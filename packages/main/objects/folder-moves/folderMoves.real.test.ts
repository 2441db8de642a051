/*
 * Runs folder moves against an S3 server for tests, and checks that they survive kills, pauses,
 * changed sign-ins and full disks without losing or repeating work. The usual path is to put
 * objects, launch a program, hold up or fail chosen requests, and wait for a status. Counters,
 * sent requests and the bucket's listing are compared after that. A program launched on a copy of
 * another's data folder plays the next start after a kill. One server and one bucket name serve
 * all tests here.
 */
import { cpSync, readdirSync, renameSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import {
  DeleteObjectCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import type { SignedInUser } from '../../connections/index.ts';
import { deleteFolder } from '../deletion/deleteFolder.ts';
import { createObjectMover } from './object/moveObject.ts';
import { TestFolderMoves } from './testFolderMoves.ts';

const bucketName = 'photos';
/**
 * One test changes the secret of this very object in the middle of a move, and sets it back before
 * resuming.
 */
const leaver = { accessKeyId: 'AKIALEAVER', secretAccessKey: 'secret' };
const aws = await startAwsForTests({ bucket: { Bucket: bucketName }, accessKeys: [leaver] });
// Puts the real clock back even when the test that fakes it fails halfway.
afterEach(() => vi.useRealTimers());

/**
 * The objects are written at the same time, but the replies come back in the order of `keys`, so a
 * caller can take the ETag of the first.
 */
const put = async (keys: string[], Body = 'x') =>
  await Promise.all(
    keys.map((Key) => aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body }))),
  );
const remove = (Key: string) => aws.client().send(new DeleteObjectCommand({ Bucket: bucketName, Key }));
/**
 * S3 lists keys in their byte order, so the result can be compared with a plain array. More than
 * 1000 keys would be cut off.
 */
const list = async () => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: bucketName }));
  return Contents.map(({ Key }) => Key);
};
/** Starts the program; another one in the same folder is its next start. */
const launch = (
  userDataFolder = temporaryFolder(),
  options: Partial<ConstructorParameters<typeof TestFolderMoves>[0]> = {},
) => new TestFolderMoves({ userDataFolder, keys: aws.credentials, ...options });
/**
 * Polling can miss a status that passes quickly, so this suits statuses in which a move comes to
 * rest. The job is read again afterwards for its other fields.
 */
const standing = async (program: TestFolderMoves, id: string, status: PrefixMoveJob['status']) => {
  await expect.poll(async () => (await program.find(id))?.status).toBe(status);
  return (await program.find(id))!;
};
/**
 * Copies are recorded under the key they write, `z/…`, and deletes under the key they remove,
 * `a/…`.
 */
const copies = () => aws.requests('CopyObject').map(({ key }) => key);
const deletes = () => aws.requests('DeleteObject').map(({ key }) => key);
/** Holds up the delete of an object until the returned function is called. */
const hold = (key: string) => {
  const held = Promise.withResolvers<void>();
  // Only the first delete of the key is held; a repeated one gets through at once.
  aws.fault({ operation: 'DeleteObject', key }, { delay: held.promise, times: 1 });
  return held.resolve;
};

test('a move that was killed in the middle of a page goes on there, and counts nothing twice', async () => {
  const names = [1, 2, 3, 4, 5, 6, 7, 8];
  await put(names.map((name) => `a/${name}`));
  // The content differs from that of `a/2` and `a/6`, so these two cannot be moved without
  // overwriting something.
  await put(['z/2', 'z/6'], 'another');
  const [folder, later] = [temporaryFolder(), temporaryFolder()];
  await using killed = launch(folder);
  const release = hold('a/5');
  const { id } = await killed.start(bucketName, 'a/', 'z/');
  await expect.poll(async () => (await killed.find(id))?.counters).toMatchObject({ deleted: 3, failed: 2 });
  await expect.poll(deletes).toContain('a/5');
  // The copy is taken while the delete of `a/5` is still under way, so the journal in it cannot
  // know how that ended. This is what a kill at that moment would leave on the disk.
  cpSync(folder, later, { recursive: true });
  // The last request of the first program still gets through.
  release();
  await killed.logOut();

  await using program = launch(later);
  expect(await program.find(id)).toMatchObject({
    status: 'interrupted',
    error:
      'Corvane closed before this move finished. Resume continues from the journal without repeating finished objects.',
  });
  // `a/5` is already gone from the bucket by now, though the copied journal does not say so. It
  // must count as moved, neither as missing nor twice.
  await program.api.prefixMoveResume(id);
  expect(await standing(program, id, 'completed-with-errors')).toMatchObject({
    counters: {
      processed: 8,
      deleted: 6,
      copied: 6,
      verifiedChecksum: 6,
      bytesMoved: 6,
      failed: 2,
      skipped: 0,
    },
    failures: [{ key: 'a/6', code: 'DestinationExists' }, { key: 'a/2' }],
    error: '2 object(s) were not moved and remain in the source folder.',
  });
  // The list is not freed of duplicates, so it also proves that both programs together copied each
  // object just once.
  expect(copies().sort()).toEqual(['z/1', 'z/3', 'z/4', 'z/5', 'z/7', 'z/8']);
  // A delete may be sent again when its outcome is unknown, which does no harm in S3. Duplicates
  // are therefore dropped before comparing.
  expect([...new Set(deletes())].sort()).toEqual(['a/1', 'a/3', 'a/4', 'a/5', 'a/7', 'a/8']);

  // This clears the way for `a/2` alone, so the retry raises `deleted` from 6 to 7 and leaves
  // `a/6` as the one failure.
  await remove('z/2');
  await program.api.prefixMoveRetryFailures(id);
  expect(await standing(program, id, 'completed-with-errors')).toMatchObject({
    counters: { processed: 8, deleted: 7, failed: 1 },
    failures: [{ key: 'a/6' }],
  });
  await remove('z/6');
  await program.api.prefixMoveRetryFailures(id);
  expect(await standing(program, id, 'completed')).toMatchObject({
    counters: { processed: 8, deleted: 8, failed: 0 },
    failures: [],
  });
  expect(program.events.at(-1)).toEqual(['prefixMove:progress', await program.find(id)]);
  expect(await list()).toEqual(names.map((name) => `z/${name}`));
  // A move that has ended without failures keeps no journal.
  expect(readdirSync(join(later, 'transfer-journals'))).toEqual([]);
});

test('a kill in the middle of a copy in parts leaves one whole object, and no parts', async () => {
  const MiB = 1024 ** 2;
  await put(['a/film'], 'x'.repeat(11 * MiB));
  const uploads = async () =>
    (await aws.client().send(new ListMultipartUploadsCommand({ Bucket: bucketName }))).Uploads ?? [];
  // The film of 11 MiB is above this lowered limit of 6 MiB, so it is copied in parts without
  // needing an object of several gigabytes.
  const limits = { singleCopyLimit: 6 * MiB, smallest: 5 * MiB, mostParts: 10_000 };
  const createMover: typeof createObjectMover = (folder) => createObjectMover({ ...folder, limits });
  const [folder, later] = [temporaryFolder(), temporaryFolder()];
  await using killed = launch(folder, { createMover });
  const held = Promise.withResolvers<void>();
  // The first part gets through and the second is held, so the kill falls between the beginning
  // and the completion of the upload.
  aws.fault('UploadPartCopy', { after: 1, times: 1, delay: held.promise });
  const { id } = await killed.start(bucketName, 'a/', 'z/');
  await expect.poll(() => aws.requests('UploadPartCopy')).toHaveLength(2);
  cpSync(folder, later, { recursive: true });
  // A killed program does not clean up.
  aws.fault('AbortMultipartUpload', { status: 403, code: 'AccessDenied', times: 1 });
  await killed.logOut();
  held.resolve();
  // The abort was refused, so the upload is still open at the server, as after a real kill.
  expect(await uploads()).toHaveLength(1);

  await using program = launch(later, { createMover });
  const [{ UploadId: uploadId } = {}] = await uploads();
  // The second program knows of the upload from the copied journal before the move is resumed, and
  // under the id that the server lists.
  expect(await program.work.listHalfUploads()).toMatchObject([
    { bucket: bucketName, key: 'z/film', uploadId },
  ]);
  await program.api.prefixMoveResume(id);
  await standing(program, id, 'completed');
  expect(await program.work.listHalfUploads()).toEqual([]);
  expect(await list()).toEqual(['z/film']);
  const film = await aws.client().send(new HeadObjectCommand({ Bucket: bucketName, Key: 'z/film' }));
  expect(film.ContentLength).toBe(11 * MiB);
  // Whatever became of the old upload, no parts may stay behind, since S3 bills them until the
  // upload is completed or aborted.
  expect(await uploads()).toEqual([]);
});

test('keys that are refused end a move at once, and a forbidden object does not', async () => {
  const names = [1, 2, 3, 4, 5, 6, 7, 8];
  await put(names.map((name) => `a/${name}`));
  // A reply to HEAD has no body, so by its status of 403 alone a forbidden object looks just like
  // refused keys. The move has to tell the two apart.
  aws.fault({ operation: 'HeadObject', key: 'a/1' }, { status: 403, code: 'AccessDenied' });
  await using program = launch(temporaryFolder(), { keys: leaver });
  // The secret changes while `a/4` is being looked at, so keys that were good at the start are
  // refused from there on.
  aws.fault(
    { operation: 'HeadObject', key: 'a/4' },
    { meanwhile: () => Object.assign(leaver, { secretAccessKey: 'another' }), times: 1 },
  );
  const { id } = await program.start(bucketName, 'a/', 'z/');
  const failed = await standing(program, id, 'failed');
  // Only the forbidden object is listed as a failure. Those that the refused keys kept from moving
  // are not blamed, and are left for the resume.
  expect(failed).toMatchObject({
    error: 'Your sign-in is no longer accepted. Sign in again, then resume the move.',
    failures: [{ key: 'a/1' }],
  });
  leaver.secretAccessKey = 'secret';
  // The copy of `a/4` succeeds and only its deletion is forbidden, so the object ends up in both
  // folders and the message has to say so.
  aws.fault(
    { operation: 'DeleteObject', key: 'a/4' },
    { status: 403, code: 'AccessDenied', message: 'Not yours' },
  );
  await program.api.prefixMoveResume(id);
  const error = 'Copied and verified, but the original could not be deleted: Not yours';
  // Of the 8 objects, `a/1` is still forbidden and `a/4` cannot be deleted, which leaves 6.
  expect(await standing(program, id, 'completed-with-errors')).toMatchObject({
    counters: { processed: 8, deleted: 6, failed: 2 },
    failures: expect.arrayContaining([{ key: 'a/4', error, code: 'AccessDenied' }]),
  });
});

test('a pause, a logout and another sign-in stop a move, and only its owner can go on with it', async () => {
  await put(['a/1', 'a/2', 'a/3', 'a/4']);
  await using program = launch();
  const release = hold('a/2');
  const { id } = await program.start(bucketName, 'a/', 'z/');
  expect(program.work.describeWork()).toMatchObject([{ phrase: 'folder moves', rank: 6 }]);
  await expect.poll(deletes).toContain('a/2');
  // The halt is asked for first and awaited only after the release, because it may wait for the
  // delete that is under way.
  const halted = program.api.prefixMoveHalt(id);
  release();
  expect(await halted).toMatchObject({ job: { status: 'paused' } });
  expect(await program.find(id)).not.toHaveProperty('currentKey');
  expect(program.work.describeWork()).toEqual([]);

  // From here on listings are held, so that the next stops hit a move that waits for a page and
  // not for an object.
  const listing = Promise.withResolvers<void>();
  const endFault = aws.fault('ListObjectsV2', { delay: listing.promise });
  const resumeUntilListing = async () => {
    // Earlier listings are recorded too, so only a number above this one shows that the resumed
    // move has begun to list.
    const before = aws.requests('ListObjectsV2').length;
    expect(await program.api.prefixMoveResume(id)).toMatchObject({ job: { status: 'running' } });
    await expect.poll(() => aws.requests('ListObjectsV2').length).toBeGreaterThan(before);
  };
  await resumeUntilListing();
  // The listing is still held here, so the halt must answer without waiting for it.
  expect(await program.api.prefixMoveHalt(id)).toMatchObject({ job: { status: 'paused' } });
  await resumeUntilListing();
  await program.logOut();
  program.barrier.end();
  // The fault is ended before the held listings are let go, so that later ones are not delayed.
  endFault();
  listing.resolve();
  const interrupted = {
    status: 'interrupted',
    error: 'Stopped before finishing. Resume continues from the journal.',
  };
  expect(await program.find(id)).toMatchObject(interrupted);
  expect(await program.api.prefixMoveResume(id)).toMatchObject({
    error: expect.stringContaining('This belongs to “work”'),
  });
  // Somebody is signed in again, but with another access key, so the move is still refused and the
  // message names where it belongs.
  program.signIn({ ...aws.credentials, accessKeyId: 'AKIAOTHER' }, aws.endpoint);
  expect(await program.api.prefixMoveResume(id)).toMatchObject({
    error: 'This belongs to “work” at Amazon S3. Sign in there to go on with it.',
  });

  program.signIn(aws.credentials);
  await program.api.prefixMoveResume(id);
  program.signIn({ ...aws.credentials, accessKeyId: 'AKIAOTHER' }, aws.endpoint);
  // A move that was running when somebody else signed in is marked to go on by itself, and says
  // which connection it waits for.
  const waits = { goesOn: true, error: 'Waits until you are back in “work”.' };
  expect(await standing(program, id, 'interrupted')).toMatchObject(waits);
  // The same empty user is passed each time, so the different outcomes below come from who is
  // signed in to the program.
  const resume = () => program.work.resume({} as SignedInUser, () => true);
  expect(await program.work.listOwned()).toMatchObject([{ kind: 'folderMoves', count: 1 }]);
  // With the wrong sign-in this changes nothing. After the owner is back, the same call finishes
  // the move.
  await resume();
  expect(await program.find(id)).toMatchObject(waits);
  program.signIn(aws.credentials);
  await resume();
  expect(await program.work.listOwned()).toEqual([]);
  // Two pauses, a logout and a change of sign-in lie behind this move, and each of the 4 objects
  // is still counted once.
  expect(await standing(program, id, 'completed')).toMatchObject({ counters: { processed: 4, deleted: 4 } });
  expect(await program.api.prefixMoveResume(id)).toMatchObject({ error: 'This move already finished.' });
  expect(await program.api.prefixMoveClearFinished()).toEqual({ success: true, removed: 1 });
  expect(await program.find(id)).toBeUndefined();
});

test('a move starts once, from a review that is confirmed, fresh and of who is signed in', async () => {
  await put(['a/1']);
  await using program = launch();
  // Gives the error of a start, or `undefined` when the move did start.
  const refusal = async (planId: string, confirm: unknown = true) => {
    const reply = await program.api.prefixMoveStart({ planId, confirm: confirm as boolean });
    return reply.success ? undefined : reply.error;
  };
  expect(await refusal(await program.plan(bucketName, 'none/', 'z/'))).toBe(
    'No objects were found under this folder.',
  );
  const planId = await program.plan(bucketName, 'a/', 'z/');
  // The text `'true'` is no confirmation; only the boolean is.
  expect(await program.api.prefixMoveStart({ planId, confirm: 'true' as never })).toEqual({
    success: false,
    error: 'Review and confirm the move first.',
    code: 'CONFIRMATION_REQUIRED',
  });
  program.signIn({ ...aws.credentials, accessKeyId: 'AKIAOTHER' });
  expect(await refusal(planId)).toBe('The active profile changed after the review. Review the move again.');
  program.signIn(aws.credentials);
  // Only `Date` is faked, so timers and requests go on as usual. The clock is set one millisecond
  // more than 15 minutes ahead.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 900_001 });
  expect(await refusal(planId)).toBe('The move review expired. Review the folder again.');
  vi.useRealTimers();
  // The same plan still starts after several refusals, so a refused start does not use it up. The
  // successful one does, as the next line shows.
  expect(await refusal(planId)).toBeUndefined();
  expect(await refusal(planId)).toBe('The move review expired. Review the folder again.');
});

test('no two moves run that meet in a folder', async () => {
  await put(['a/1', 'a/2', 'a/3', 'a/4', 'b/1', 'c/1', 'd/1']);
  await using program = launch();
  const release = hold('a/1');
  const { id } = await program.start(bucketName, 'a/', 'z/');
  // The destination `a/b/` lies inside `a/`, which the running move is still emptying.
  await expect(program.start(bucketName, 'b/', 'a/b/')).rejects.toThrow(
    'The move of s3://photos/a/ to s3://photos/z/ is still running and works in the same folders. Wait until it has finished: Transfers shows how far it is.',
  );
  await expect(program.start(bucketName, 'b/', '')).rejects.toThrow('works in the same folders');
  // This move shares no folder with the first and may run beside it. `d/1` is already there with
  // the same content, which does not count as a conflict.
  const other = await program.start(bucketName, 'c/', 'd/');
  await standing(program, other.id, 'completed');

  const halted = program.api.prefixMoveHalt(id);
  release();
  await halted;
  // A paused move blocks as well: planning from the same folder is allowed, but the start is
  // refused until the first move is resumed or discarded.
  const planId = await program.plan(bucketName, 'a/', 'y/');
  const unfinished =
    'An unfinished move of s3://photos/a/ overlaps this folder. Resume or discard it in Transfers first.';
  expect(await program.api.prefixMoveStart({ planId, confirm: true })).toMatchObject({ error: unfinished });
  const releaseOther = hold('b/1');
  // This may start although the paused move goes to `z/` too. While it runs, it is the paused one
  // that cannot be resumed.
  const third = await program.start(bucketName, 'b/', 'z/');
  expect(await program.api.prefixMoveResume(id)).toMatchObject({
    error: expect.stringContaining('The move of s3://photos/b/ to s3://photos/z/ is still running'),
  });
  expect(await program.api.prefixMoveDiscard(third.id)).toEqual({
    success: false,
    error: 'Pause the move before discarding it.',
  });
  releaseOther();
  await standing(program, third.id, 'completed');
});

test('what an interrupted move has left behind is not deleted as a leftover, unless the user gives it up', async () => {
  await put(['a/1', 'a/2', 'a/3']);
  await using program = launch();
  const release = hold('a/2');
  const { id } = await program.start(bucketName, 'a/', 'z/');
  await expect.poll(deletes).toContain('a/2');
  const empty = () => deleteFolder(program, { bucketName, folderPrefix: 'a/' });
  // The deletion of the folder is refused at three stages, each with its own reason: while the
  // move runs, while it is paused, and after it has ended with objects left.
  expect(await empty()).toMatchObject({ error: expect.stringContaining('is still running') });
  const halted = program.api.prefixMoveHalt(id);
  release();
  await halted;
  await put(['a/4']);
  expect(await empty()).toMatchObject({
    error: expect.stringContaining('Resume or discard it in Transfers first.'),
  });
  // `a/4` came after the move had begun. The resumed move finds it, but cannot put it over the
  // different `z/4`, so it stays behind.
  await put(['z/4'], 'another');
  await program.api.prefixMoveResume(id);
  await standing(program, id, 'completed-with-errors');
  expect(await empty()).toMatchObject({ error: expect.stringContaining('has left some objects') });
  expect(await list()).toEqual(['a/4', 'z/1', 'z/2', 'z/3', 'z/4']);
  await program.api.prefixMoveDiscard(id);
  // Discarding the move gives up its claim on `a/`, and only `a/4` is left there to delete.
  expect(await empty()).toMatchObject({ success: true, deletedCount: 1 });
});

// `/dev/full` is a device of Linux on which each write fails for lack of space, hence the skip
// elsewhere.
test.skipIf(process.platform !== 'linux')('no object is lost or fails when the disk is full', async () => {
  await put(['a/1', 'a/2', 'a/3', 'a/4']);
  const folder = temporaryFolder();
  await using program = launch(folder);
  const release = hold('a/2');
  const { id } = await program.start(bucketName, 'a/', 'z/');
  await expect.poll(async () => (await program.find(id))?.counters.deleted).toBe(2);
  const journal = join(folder, 'transfer-journals', `${id}.journal.ndjson`);
  // The journal is replaced while the delete of `a/2` is held, so the disk seems full just when
  // its outcome is to be written down.
  renameSync(journal, `${journal}.kept`);
  symlinkSync('/dev/full', journal);
  release();
  // The move as a whole fails, but `failed` stays 0, because a full disk is not the fault of any
  // object.
  expect(await standing(program, id, 'failed')).toMatchObject({
    error: 'The disk of this computer is full. Free some space there, then resume the move: nothing is lost.',
    counters: { deleted: 2, failed: 0 },
  });
  renameSync(`${journal}.kept`, journal);
  // With the real journal back, a retry also takes up a move that failed without a single failed
  // object.
  await program.api.prefixMoveRetryFailures(id);
  expect(await standing(program, id, 'completed')).toMatchObject({ counters: { processed: 4, deleted: 4 } });
  // `a/2` was copied before the disk filled up, and is not copied a second time.
  expect(copies().sort()).toEqual(['z/1', 'z/2', 'z/3', 'z/4']);
});

test('a move says what it waits for, and goes on by itself', async () => {
  await put(['a/1']);
  await using program = launch();
  // The token is refused once, at the copy. The move keeps its status `running` and waits, where
  // the refused keys of an earlier test ended it.
  aws.fault('CopyObject', { status: 400, code: 'ExpiredToken', times: 1 });
  const { id } = await program.start(bucketName, 'a/', 'z/');
  await expect
    .poll(async () => await program.find(id))
    .toMatchObject({ status: 'running', error: 'Waiting for you to sign in again…' });
  // Signing in again is enough: nobody calls resume, and the message about waiting is gone from
  // the finished job.
  program.renew(aws.credentials);
  expect(await standing(program, id, 'completed')).not.toHaveProperty('error');
});

test('who has an object open hears where it has moved', async () => {
  // The ETag from the upload is expected on both sides of the move, as a plain copy keeps the
  // content.
  const [{ ETag: eTag } = {}] = await put(['a/1']);
  await using program = launch();
  const onObjectMoved = vi.fn();
  program.work.register({ name: 'open objects', onObjectMoved });
  const { id } = await program.start(bucketName, 'a/', 'z/');
  await standing(program, id, 'completed');
  expect(onObjectMoved).toHaveBeenCalledExactlyOnceWith({
    endpoint: 'aws',
    from: { bucketName, key: 'a/1', eTag },
    to: { bucketName, key: 'z/1', eTag },
  });
});

test('who discards a move hears of parts that cost money', async () => {
  await put(['a/1', 'b/1']);
  const folder = temporaryFolder();
  await using program = launch(folder, {
    // This mover fails for both objects, but notes a begun upload for `a/1` only. So just the
    // first discard has to warn of parts left in the bucket.
    createMover: () => async (k, _, note) => {
      if (k === 'a/1') note({ k, s: 'mpu', u: 'upload' });
      throw new Error('No.');
    },
  });
  const warnings = [];
  for (const prefix of ['a/', 'b/']) {
    const { id } = await program.start(bucketName, prefix, 'z/');
    await standing(program, id, 'completed-with-errors');
    warnings.push(await program.api.prefixMoveDiscard(id));
    expect(await program.find(id)).toBeUndefined();
  }
  expect(warnings).toEqual([
    { success: true, warning: expect.stringContaining('may still be in photos, and cost money') },
    { success: true },
  ]);
  expect(readdirSync(join(folder, 'transfer-journals'))).toEqual([]);
  // An id that is missing altogether gets an ordinary refusal and no thrown error.
  expect(await program.api.prefixMoveResume(undefined as never)).toEqual({
    success: false,
    error: 'Move job not found.',
  });
});

test('moves nothing to where a mirror would delete it', async () => {
  await put(['a/1', 'a/b/2']);
  await using program = launch();
  const place = { endpoint: 'aws', bucketName };
  const source = { ...place, prefix: 'trips/' };
  // The list is read through a function, so the test can change the mirrors between a review and
  // the start.
  let mirrors = [{ name: 'Trips', source, destination: { ...place, prefix: 'z/b/' } }];
  program.work.register({ name: 'syncs', listMirrors: () => mirrors });
  // The mirror's folder `z/b/` lies below the destination: `a/b/2` would become `z/b/2`, which the
  // mirror would delete because `trips/` does not hold it.
  const move = { bucketName, sourcePrefix: 'a/', destinationPrefix: 'z/' };
  const plan = await program.api.prefixMovePlan(move);
  const reason = 'The mirror “Trips” deletes in s3://photos/z/b/ what is not in s3://photos/trips/';
  const warning = { severity: 'blocking', message: expect.stringContaining(reason) };
  expect(plan).toMatchObject({ plan: { warnings: [warning] } });
  await expect(program.start(bucketName, 'a/', 'z/')).rejects.toThrow(reason);

  // This review finds no mirror, so only a second check at the start can refuse the move.
  mirrors = [];
  const planId = await program.plan(bucketName, 'a/', 'z/');
  // Saved after the review.
  mirrors = [{ name: 'Trips', source, destination: { ...place, prefix: 'z/' } }];
  expect(await program.api.prefixMoveStart({ planId, confirm: true })).toMatchObject({
    success: false,
    code: 'MirrorDestination',
  });
  // Neither attempt copied or deleted anything.
  expect(await list()).toEqual(['a/1', 'a/b/2']);
});
