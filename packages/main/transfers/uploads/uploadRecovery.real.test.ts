/*
 * Restarts a running upload program in the middle of its work against a test S3 server, and checks
 * what goes on, what is dropped and what the bucket holds in the end. One server serves all tests,
 * while each test gets a fresh `program`. The usual course is to hold requests with a fault whose
 * delay is a promise, poll until a known number has gone through, restart, release the promise and
 * resume. `restart` yields a new program, so `program` must be reassigned for later steps and the
 * clean-up. `aws.reset()` clears faults and recorded requests, so counts after it concern the
 * second run.
 */
import { hash } from 'node:crypto';
import { readdirSync, unlinkSync } from 'node:fs';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { readSessionRecords } from './session/sessionRecord.ts';
import { bucketName, TestBucket } from './testBucket.ts';
import { album, TestUploads } from './testUploads.ts';

const MiB = 1024 ** 2;
/**
 * Indexes of the buttons in the question about existing objects. A test queues them in
 * `program.presses` before the question can come up.
 */
const [replace, skip] = [0, 1];

const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });
const bucket = new TestBucket(aws.client());
let program: TestUploads;
beforeEach(() => {
  program = new TestUploads({ credentials: aws.credentials });
});
afterEach(() => program[Symbol.asyncDispose]());

it('goes on with a folder after a power cut, with the missing files and parts only', async () => {
  await bucket.put('album/3', 'old');
  program.presses.push(replace);
  const large = 'x'.repeat(16 * MiB);
  const largeFile = program.write('large', large);
  const letGo = Promise.withResolvers<void>();
  // Two parts of the large file get through and the rest hang. This fixes the state at the
  // restart: an open multipart upload with two stored parts.
  aws.fault('UploadPart', { after: 2, delay: letGo.promise });
  const held = aws.fault({ operation: 'PutObject', key: /[3-7]$/ }, { delay: letGo.promise });
  await program.dropAlbum(largeFile);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(2);
  // The three objects are `album/1` and `album/2`, which are new, and the old `album/3`, whose
  // replacement is held. Still to do are `album/3` to `album/7` and the large file, which makes
  // the count of 6 below.
  await expect.poll(async () => Object.keys(await bucket.objects()).length).toBe(3);
  // The restart is under way before the held requests are released. The other way round, the first
  // program could finish the folder by itself and leave nothing to recover.
  const restarted = program.restart();
  letGo.resolve();
  program = await restarted;
  held();
  aws.reset();
  // The large file and those from the third on.
  expect(await program.uploads.listOwned()).toMatchObject([{ owner: { identity: 'ada' }, count: 6 }]);

  // The window asks as well.
  await Promise.all([program.uploads.resume(), program.api.resumePendingUploads()]);
  await expect.poll(() => program.outcomes.length, { timeout: 30_000 }).toBe(1);
  expect(program.outcomes[0]).toMatchObject({ overallSuccess: true });
  // The question about `album/3` was answered before the restart. The new program starts with an
  // empty list, so nothing in it means that the answer was kept.
  expect(program.asked).toEqual([]);
  const objects = await bucket.objects();
  // `objects()` gives small contents as text and large ones as their length, here 16 × 1,048,576 =
  // 16,777,216.
  expect(objects).toEqual({
    ...Object.fromEntries(album.map((name) => [`album/${name}`, name])),
    large: large.length,
  });
  // No multipart upload is opened after the restart, so the missing parts must have gone into the
  // one from before.
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  // S3 wants at least 5 MiB in every part but the last, so 16 MiB make at most four parts. Sending
  // all four again would reach the limit; the two stored ones are to be left out.
  expect(aws.requests('UploadPart').length).toBeLessThan(4);
  expect(aws.requests({ operation: 'PutObject', key: /[12]$/ })).toEqual([]);
  expect(await bucket.unfinished()).toEqual([]);
  expect(readdirSync(join(program.userDataFolder, 'upload-sessions'))).toEqual([]);
  expect(await program.uploads.listOwned()).toEqual([]);
});

/** Lets the server know no conditions. */
const knowNoConditions = () =>
  aws.fault({ headers: { 'if-none-match': '*' } }, { status: 501, code: 'NotImplemented' });

/** Drops the folder, with three of its files on their way and the others behind them. */
async function holdAlbum(): Promise<PromiseWithResolvers<void>> {
  // The caller gets the resolvers and has to resolve them, or the three requests stay held. With
  // seven files in the folder, four have sent nothing when this returns.
  const letGo = Promise.withResolvers<void>();
  aws.fault('PutObject', { delay: letGo.promise });
  await program.dropAlbum();
  await expect.poll(() => aws.requests('PutObject').length).toBe(3);
  return letGo;
}

it('tells its own work from that of others after a power cut, also on servers without conditions', async () => {
  const { endpoint, credentials } = aws;
  // `afterEach` ends just the program that `program` holds at that time, so the first one is ended
  // here before it is replaced. Naming the endpoint makes the next one treat the server as a
  // compatible one instead of Amazon S3.
  await program[Symbol.asyncDispose]();
  program = new TestUploads({ credentials, endpoint });
  const letGo = await holdAlbum();
  const restarted = program.restart();
  letGo.resolve();
  program = await restarted;
  // Which of the three released files still arrived is a matter of timing. The bucket is therefore
  // emptied and made again, so that the two objects put below are all the program can find.
  await aws.erase();
  aws.reset();
  await bucket.create();
  // The hash is that of `text`, whatever the body is. `album/1` has the body '1' and the hash of
  // '1', so it passes as the program's own work. `album/2` has the body 'x' under the hash of '2',
  // so the metadata alone would claim it wrongly.
  const noted = (text: string) => ({ Metadata: { 'mirelo-source-sha256': hash('sha256', text) } });
  await bucket.put('album/1', '1', noted('1'));
  // Mount programs keep what was noted about the content before they saved it.
  await bucket.put('album/2', 'x', noted('2'));

  knowNoConditions();
  await program.api.resumePendingUploads();
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.outcomes[0]!.results.filter(({ success }) => !success)).toMatchObject([
    { s3Key: 'album/2', preconditionFailed: true },
  ]);
  // `album/1` counts as a success without being sent, and `album/2` is refused, which leaves the
  // five files from '3' to '7'. They are sorted because files are sent side by side.
  expect(
    aws
      .requests({ operation: 'PutObject', status: 200 })
      .map(({ key }) => key)
      .sort(),
  ).toEqual(album.slice(2).map((name) => `album/${name}`));
  expect(await bucket.objects()).toMatchObject({ 'album/1': '1', 'album/2': 'x', 'album/7': '7' });
});

it('does not finish a large file over what others have put there, on servers without conditions', async () => {
  const { endpoint, credentials } = aws;
  await program[Symbol.asyncDispose]();
  program = new TestUploads({ credentials, endpoint });
  const letGo = Promise.withResolvers<void>();
  // Part 1 of the 6 MiB gets through and part 2 is held, so the restart finds an open upload with
  // one stored part.
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  await program.drop([program.write('film', 'x'.repeat(6 * MiB))]);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(1);
  program = await program.restart();
  letGo.resolve();
  // The object appears while the multipart upload is open. Completing that upload without a
  // condition would replace it, and the server is about to answer conditions with 501, so the
  // program has to notice the object by itself.
  await bucket.put('film', 'of a colleague');
  knowNoConditions();
  await program.api.resumePendingUploads();
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.outcomes[0]!.results).toMatchObject([{ s3Key: 'film', preconditionFailed: true }]);
  expect(await bucket.objects()).toEqual({ film: 'of a colleague' });
  expect(await bucket.unfinished()).toEqual([]);
});

it('keeps nobody else waiting when it cannot go on after a restart', async () => {
  const letGo = await holdAlbum();
  const restarted = program.restart();
  letGo.resolve();
  program = await restarted;
  aws.reset();
  // The look at the bucket now fails again and again with an answer that invites another try.
  // Ada's resumption is caught in that state when Bob signs in, and it must settle all the same.
  aws.fault('ListObjectsV2', { status: 503, code: 'SlowDown' });
  const resumed = program.uploads.resume();
  await expect.poll(() => aws.requests('ListObjectsV2').length).toBeGreaterThan(0);
  program.signIn('bob');
  // A sign-out waits for both.
  await Promise.all([resumed, program.uploads.resume()]);
  aws.reset();
  // No further call to resume follows. Signing in is enough for Ada's uploads to go on.
  program.signIn('ada');
  // The next try may be eight seconds away.
  await expect.poll(() => program.outcomes.length, { timeout: 30_000 }).toBe(1);
  expect(Object.keys(await bucket.objects())).toHaveLength(album.length);
});

it('begins anew after a restart when the user had not been asked yet', async () => {
  await bucket.put('album/3', 'old');
  const letGo = Promise.withResolvers<void>();
  aws.fault('ListObjectsV2', { delay: letGo.promise });
  await program.dropAlbum();
  // The look for existing objects has been sent and hangs, so the user cannot have been asked when
  // the restart comes. There is no answer to keep, unlike in the first test.
  await expect.poll(() => aws.requests('ListObjectsV2').length).toBe(1);
  // The restart does not wait for the server.
  program = await program.restart();
  letGo.resolve();
  aws.reset();
  // The answer is queued in the new program, since the question comes up there.
  program.presses.push(skip);
  await program.api.resumePendingUploads();
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.asked).toHaveLength(1);
  expect(await bucket.objects()).toEqual({
    ...Object.fromEntries(album.map((name) => [`album/${name}`, name])),
    'album/3': 'old',
  });
});

it('has recorded all that is finished when the program may end', async () => {
  const letGo = Promise.withResolvers<void>();
  // One file stays held, so the session cannot end. A finished session leaves no record, and there
  // would be nothing to read below.
  aws.fault({ operation: 'PutObject', key: /7$/ }, { delay: letGo.promise });
  await program.dropAlbum();
  // A function, because more files may finish between the poll and the end of `suspend`. The
  // comparison below has to take in those as well.
  const finished = () => program.heard('onUploadFileComplete').filter(({ success }) => success);
  await expect.poll(() => finished().length).toBeGreaterThan(0);
  await program.uploads.suspend();
  letGo.resolve();
  const [record] = await readSessionRecords(program.userDataFolder, () => false);
  // The record must match what the window heard exactly. A finished key missing from it would be
  // sent again after a restart, and one noted too early would never be sent.
  expect([...record!.done].sort()).toEqual(
    finished()
      .map(({ s3Key }) => s3Key)
      .sort(),
  );
});

it('does not go on with a file when another one was uploaded to its place since', async () => {
  // Both local files go to the key `film`, but from different paths and with different contents.
  const before = program.write('before/film', 'x'.repeat(6 * MiB));
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  const ended = program.api.retryFileUpload({ ...program.address('film'), filePath: before });
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(1);
  program = await program.restart();
  letGo.resolve();
  await ended;
  await program.drop([program.write('film', 'new')]);
  await expect.poll(() => program.outcomes.length).toBe(1);
  // Whatever is left of the first upload must not be completed now, as that would put the older 6
  // MiB over 'new'. It is thrown away together with its stored part.
  await program.api.resumePendingUploads();
  await expect.poll(() => program.resumeJournal.getUploadState()).toEqual({});
  expect(await bucket.unfinished()).toEqual([]);
  expect(await bucket.objects()).toEqual({ film: 'new' });
});

it('leaves it to whoever oversees an upload whether that goes on after a restart', async () => {
  const filePath = program.write('film', 'x'.repeat(6 * MiB));
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  const firstParts = () => aws.requests({ operation: 'UploadPart', status: 200 }).length;
  const paused = program.api.retryFileUpload({ ...program.address('film'), filePath });
  await expect.poll(firstParts).toBe(1);
  await program.api.pauseUpload(program.address('film'));
  await paused;
  // What is left of that one belongs to an object with other metadata.
  const overseen = program.uploads.uploadOverseen(
    { ...program.address('film'), owner: program.owner!, filePath, overseer: { onProgress() {} } },
    { hasWebsiteHosting: false, metadata: { note: 'new' } },
    new AbortController().signal,
  );
  // The count covers both uploads: one first part from the paused one, and one sent anew because
  // the stored part could not serve an object with other metadata.
  await expect.poll(firstParts).toBe(2);
  const restarted = program.restart();
  letGo.resolve();
  program = await restarted;
  await overseen;
  // After the restart nobody oversees this upload, so resuming clears it away instead of finishing
  // it. Neither an object nor stored parts remain.
  await program.api.resumePendingUploads();
  await expect.poll(() => program.resumeJournal.getUploadState()).toEqual({});
  expect(await bucket.unfinished()).toEqual([]);
  expect(await bucket.objects()).toEqual({});
});

it('replaces nothing with a file that waited, was paused, and goes on after a restart', async () => {
  const letGo = await holdAlbum();
  expect(await program.api.pauseUpload(program.address('album/5'))).toEqual({ success: true });
  program = await program.restart();
  letGo.resolve();
  await bucket.put('album/5', 'of a colleague');
  const retry = { ...program.address('album/5'), filePath: join(program.folder, 'album/5') };
  // `album/5` was to go up only if its name was free, and that survives both the pause and the
  // restart. In `uploadSingleFile` an unfinished entry with `onlyIfFree` gives the condition `*`.
  // The refusal makes the entry no longer resumable, so the second try finds no such condition and
  // replaces the object.
  expect(await program.api.retryFileUpload(retry)).toMatchObject({ preconditionFailed: true });
  expect(await bucket.objects()).toMatchObject({ 'album/5': 'of a colleague' });
  // The user knows now.
  expect(await program.api.retryFileUpload(retry)).toMatchObject({ success: true });
  expect(await bucket.objects()).toMatchObject({ 'album/5': '5' });
  unlinkSync(retry.filePath);
  expect(await program.api.retryFileUpload(retry)).toMatchObject({
    error: 'The file is not there any more.',
  });
});

it('settles single uploads after a restart: only what was interrupted goes on by itself', async () => {
  const large = 'x'.repeat(11 * MiB);
  const files = Object.fromEntries(
    ['interrupted', 'paused', 'gone'].map((name) => [name, program.write(name, large)] as const),
  );
  const letGo = Promise.withResolvers<void>();
  // The pattern holds parts whose number has a digit other than 1. With at least 5 MiB in every
  // part but the last, 11 MiB make at most three parts, so just part 1 of each file gets through.
  aws.fault({ operation: 'UploadPart', query: { partNumber: /[^1]/ } }, { delay: letGo.promise });
  const { api } = program;
  const ended = Object.entries(files).map(([s3Key, filePath]) =>
    api.retryFileUpload({ ...program.address(s3Key), filePath }),
  );
  await expect.poll(() => aws.requests('CreateMultipartUpload').length).toBe(3);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(3);
  expect(await api.pauseUpload(program.address('paused'))).toEqual({ success: true });
  const restarted = program.restart();
  letGo.resolve();
  program = await restarted;
  await Promise.all(ended);
  unlinkSync(files.gone!);
  aws.reset();

  // A profile that may not be written to must leave the entries as they are. They stay 'active',
  // so the later call can still take them up.
  program.isReadOnly = true;
  await program.api.resumePendingUploads();
  expect(program.journal.listTransfers().map(({ status }) => status)).toContain('active');
  program.isReadOnly = false;
  // Bob has nothing to do with them.
  program.signIn('bob');
  await program.api.resumePendingUploads();
  program.signIn('ada');
  await program.api.resumePendingUploads();
  const rows = async () =>
    Object.values(await program.resumeJournal.getUploadState()).map(({ s3Key, status }) => [s3Key, status]);
  await expect.poll(rows, { timeout: 30_000 }).toEqual([['paused', 'paused']]);
  expect(await bucket.objects()).toEqual({ interrupted: large.length });
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  // The file `gone` has lost its source and can never be completed, so its upload is aborted. The
  // paused one keeps its stored part for the user's own retry below.
  expect(aws.requests('AbortMultipartUpload').map(({ key }) => key)).toEqual(['gone']);

  await program.api.retryFileUpload({ ...program.address('paused'), filePath: files.paused! });
  expect(Object.keys(await bucket.objects())).toEqual(['interrupted', 'paused']);
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  const entries = program.journal
    .listTransfers()
    .map(({ key, status, resumable }) => [key, status, resumable]);
  expect(entries.sort()).toEqual([
    ['gone', 'canceled', false],
    ['interrupted', 'completed', false],
    ['paused', 'completed', false],
  ]);
});

it('leaves nothing behind that S3 was opening when the power went', async () => {
  const files = ['gone', 'there'].map((name) => program.write(name, 'x'.repeat(6 * MiB)));
  // The server opens the multipart upload, but no byte of its reply gets through. An upload then
  // exists on the server whose ID the program has not learnt.
  aws.fault('CreateMultipartUpload', { cutReplyAfter: 0, freeze: true });
  const ended: Promise<unknown>[] = [];
  for (const filePath of files) {
    const address = program.address(basename(filePath));
    ended.push(program.api.retryFileUpload({ ...address, filePath }));
    // Each upload is noted before the next one begins, as the list of half uploads is compared in
    // order further down.
    await expect.poll(() => program.uploads.listHalfUploads()).toHaveLength(ended.length);
  }
  expect(await bucket.unfinished()).toHaveLength(2);
  program = await program.restart();
  await Promise.all(ended);
  aws.reset();
  const half = (key: string) => ({ bucket: bucketName, key, uploadId: '' });
  expect(await program.uploads.listHalfUploads()).toEqual([half('gone'), half('there')]);
  unlinkSync(files[0]!);
  await program.api.resumePendingUploads();
  await expect.poll(() => bucket.objects()).toEqual({ there: 6 * MiB });
  await expect.poll(() => program.resumeJournal.getUploadState()).toEqual({});
  // Neither of the two uploads from before the restart may stay open, although the program never
  // received their IDs and one of the files is gone.
  expect(await bucket.unfinished()).toEqual([]);
});

it.each([
  ['sends a file', []],
  ['still looks at the bucket', ['GetBucketWebsite']],
])('takes nothing more up once the program is about to end while it %s', async (_, held) => {
  const files = ['one', 'two'].map((name) => program.write(name, 'x'.repeat(6 * MiB)));
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  const ended = files.map((filePath) =>
    program.api.retryFileUpload({ ...program.address(basename(filePath)), filePath }),
  );
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(2);
  program = await program.restart();
  await Promise.all(ended);
  const looked = Promise.withResolvers<void>();
  for (const operation of held) aws.fault(operation, { times: 1, delay: looked.promise });
  // The requests were not reset, so the count starts from what the first run has made. One look
  // more means that one of the two files has been taken up and the other still waits.
  const looks = aws.requests('GetBucketWebsite').length;
  await program.api.resumePendingUploads();
  await expect.poll(() => aws.requests('GetBucketWebsite').length).toBe(looks + 1);
  await program.uploads.suspend();
  expect(program.uploads.hasActiveUploads()).toBe(false);
  // Released after `suspend`, so a part or an upload that still went on would show now. Both rows
  // must stay 'uploading', as that is what lets the next call go on with them.
  letGo.resolve();
  const rows = Object.values(await program.resumeJournal.getUploadState());
  expect(rows.map(({ s3Key, status }) => [s3Key, status]).sort()).toEqual([
    ['one', 'uploading'],
    ['two', 'uploading'],
  ]);
  expect(await bucket.objects()).toEqual({});
  // A window that opens again asks for them.
  await program.api.resumePendingUploads();
  looked.resolve();
  await expect.poll(() => bucket.objects()).toEqual({ one: 6 * MiB, two: 6 * MiB });
});
