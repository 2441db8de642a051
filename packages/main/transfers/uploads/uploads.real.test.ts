/*
 * Takes uploads from a dropped path to the object on a test S3 server, and checks the bucket, the
 * requests, the questions put to the user and what the window hears. `upload` serves the plain
 * case: it drops paths and waits for one more outcome. Where a test needs files in a certain
 * state, it holds requests with a fault, polls until the expected number has come in, acts, and
 * then releases them. Releasing earlier could let the files through before the act. Requests and
 * faults pile up within a test until `aws.reset()` clears both.
 */
import { mkdirSync, readdirSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { PutBucketWebsiteCommand } from '@aws-sdk/client-s3';
import type { RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import type { CanceledFiles } from '@corvane/bridge/transfers/uploads.ts';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { Fault } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { bucketName, TestBucket } from './testBucket.ts';
import { album, TestUploads } from './testUploads.ts';

const MiB = 1024 ** 2;
/**
 * Indexes of the buttons in the question about existing objects. Tests queue them in
 * `program.presses` before they drop files.
 */
const [replace, skip, cancel] = [0, 1, 2];

const aws = await startAwsForTests({
  bucket: { Bucket: bucketName },
  answers: [
    {
      // A server that does not know prefixes answers so.
      match: { operation: 'ListObjectsV2', query: { prefix: /^forgetful\// } },
      // The key `taxes` does not begin with the prefix that was asked for. The answer is tied to
      // prefixes below `forgetful/`, so the other tests get real listings.
      reply: () => new Response('<ListBucketResult><Contents><Key>taxes</Key></Contents></ListBucketResult>'),
    },
  ],
});
const bucket = new TestBucket(aws.client());
let program: TestUploads;
beforeEach(() => {
  program = new TestUploads({ credentials: aws.credentials });
});
afterEach(() => program[Symbol.asyncDispose]());

async function upload(paths: string[], s3BasePrefix = '') {
  // Counted before the drop, as some tests call this several times with one program. The last
  // outcome is then the one of this drop.
  const before = program.outcomes.length;
  await program.drop(paths, s3BasePrefix);
  await expect.poll(() => program.outcomes.length, { timeout: 30_000 }).toBe(before + 1);
  return program.outcomes.at(-1)!;
}

/**
 * Maps each key sent to its `If-None-Match` header, with `undefined` where there was none. If a
 * key was sent more than once, the last request counts, as `Object.fromEntries` keeps the last
 * value.
 */
const conditions = () =>
  Object.fromEntries(
    aws.requests('PutObject').map(({ key, headers }) => [key, headers['if-none-match']] as const),
  );

/** Holds back all writes, so that three files are on their way and the others wait. */
function holdBack(fault: Fault = {}) {
  const gate = Promise.withResolvers<void>();
  // With a status in `fault`, the held requests are refused once they are released; without one
  // they are carried out.
  aws.fault('PutObject', { ...fault, delay: gate.promise });
  return gate.resolve;
}

const started = () => expect.poll(() => aws.requests('PutObject').length).toBe(3);

it('uploads files and folders under their own names, and tells the window', async () => {
  program.write('album/a/b.txt', 'b');
  program.write('album/deep/c.txt', 'c');
  // The folder holds nothing but another empty folder. One object, `in//empty/`, stands for the
  // dropped folder, and `nothing` gets none.
  mkdirSync(join(program.folder, 'empty/nothing'), { recursive: true });
  const outcome = await upload(
    [
      program.write('a.txt', 'a'),
      join(program.folder, 'album'),
      join(program.folder, 'empty'),
      '/etc/hostname',
    ],
    'in//',
  );
  // The prefix `in//` stays as it is. S3 keys are plain strings, so dropping one slash would give
  // other objects.
  expect(await bucket.objects()).toEqual({
    'in//a.txt': 'a',
    'in//album/a/b.txt': 'b',
    'in//album/deep/c.txt': 'c',
    'in//empty/': '',
  });
  // One failed path is enough to make the whole outcome a failure, although the other four entries
  // arrived.
  expect(outcome).toMatchObject({
    bucketName,
    profileName: 'ada',
    region: 'us-east-1',
    overallSuccess: false,
  });
  expect(outcome.results.map(({ s3Key, success }) => [s3Key, success]).sort()).toEqual([
    ['in//a.txt', true],
    ['in//album/a/b.txt', true],
    ['in//album/deep/c.txt', true],
    ['in//empty/', true],
    ['in//hostname', false],
  ]);
  expect(readdirSync(join(program.userDataFolder, 'upload-sessions'))).toEqual([]);
});

// The columns are the title, the button pressed, the bucket afterwards and the overall result.
// Keeping an object counts as success and marks the file as skipped. Cancelling also holds back
// `b.txt`, whose name was free.
it.each([
  ['replaces them', replace, { 'a.txt': 'new a', 'b.txt': 'new b' }, true],
  ['keeps them', skip, { 'a.txt': 'old', 'b.txt': 'new b' }, true],
  ['sends nothing', cancel, { 'a.txt': 'old' }, false],
])('asks before it replaces objects, and %s', async (_, press, content, overallSuccess) => {
  await bucket.put('a.txt', 'old');
  program.presses.push(press);
  const outcome = await upload([program.write('a.txt', 'new a'), program.write('b.txt', 'new b')]);
  expect(program.asked).toMatchObject([
    { message: '1 of 2 files is in photos already. Replace it?', detail: 'a.txt' },
  ]);
  expect(await bucket.objects()).toEqual(content);
  expect(outcome.overallSuccess).toBe(overallSuccess);
  expect(outcome.results.filter(({ skipped }) => skipped)).toEqual(
    press === skip ? [{ s3Key: 'a.txt', success: true, skipped: true }] : [],
  );
  // What was free must still be so.
  if (press === replace) expect(conditions()).toEqual({ 'a.txt': undefined, 'b.txt': '*' });
});

it('replaces only what the user was asked about, until they try again', async () => {
  await bucket.put('a.txt', 'old');
  program.presses.push(replace);
  const path = program.write('a.txt', 'new');
  // The object changes while the write is on its way. The user agreed to lose 'old' and knows
  // nothing of 'edited', so the write must fail.
  aws.fault('PutObject', { times: 1, meanwhile: () => bucket.put('a.txt', 'edited') });
  const outcome = await upload([path]);
  expect(outcome.results).toMatchObject([{ success: false, preconditionFailed: true }]);
  expect(await bucket.objects()).toEqual({ 'a.txt': 'edited' });
  const again = { ...program.address('a.txt'), filePath: path };
  // Trying again after the refusal counts as consent to replace what is there now.
  expect(await program.api.retryFileUpload(again)).toMatchObject({ success: true });
  expect(await bucket.objects()).toEqual({ 'a.txt': 'new' });
});

it('replaces what it may write and not read', async () => {
  await bucket.put('a.txt', 'old');
  program.presses.push(replace);
  aws.fault('HeadObject', { status: 403, code: 'AccessDenied' });
  // On Amazon S3, too, a write with `If-Match` needs the right to read the object. The file can
  // then get through just without that condition, on the strength of the user's answer.
  aws.fault({ operation: 'PutObject', headers: { 'if-match': /./ } }, { status: 403, code: 'AccessDenied' });
  expect(await upload([program.write('a.txt', 'new')])).toMatchObject({ overallSuccess: true });
  expect(await bucket.objects()).toEqual({ 'a.txt': 'new' });
});

it('replaces nothing that it may not look for', async () => {
  await bucket.put('a.txt', 'old');
  // Without a listing the program cannot know that `a.txt` exists, so it has nothing to ask. It
  // must then write on the condition that the name is free, and the existing object makes that
  // fail.
  aws.fault('ListObjectsV2', { status: 403, code: 'AccessDenied' });
  const path = program.write('a.txt', 'new');
  const outcome = await upload([path]);
  expect(outcome.results).toMatchObject([{ success: false, preconditionFailed: true }]);
  expect(program.asked).toEqual([]);
  expect(await bucket.objects()).toEqual({ 'a.txt': 'old' });
  // The user knows now.
  expect(await program.api.retryFileUpload({ ...program.address('a.txt'), filePath: path })).toMatchObject({
    success: true,
  });
  expect(await bucket.objects()).toEqual({ 'a.txt': 'new' });
});

describe('at a compatible server', () => {
  const large = 'x'.repeat(6 * MiB);
  const ignorant = { status: 501, code: 'NotImplemented' };
  // Runs after the outer `beforeEach`, so the fresh program signs in again, now at a named
  // endpoint instead of Amazon S3.
  beforeEach(() => program.signIn('ada', aws.endpoint));

  it.each<[string, string, Fault]>([
    ['a small file', 'new', {}],
    ['a large file', large, {}],
    ['a small file, if the server knows no conditions', 'new', ignorant],
    ['a large file, if the server knows no conditions', large, ignorant],
  ])('replaces nothing that has come since the look with %s', async (_, content, fault) => {
    const letGo = Promise.withResolvers<void>();
    const writes = { operation: /^(PutObject|CompleteMultipartUpload)$/ };
    // Small files carry the condition on `PutObject`, large ones on `CompleteMultipartUpload`.
    // Holding that request opens the gap between the look and the write, in which the other object
    // is put. In the last two cases the release brings a 501, so the program must notice the
    // object by itself before it writes without a condition.
    aws.fault({ ...writes, headers: { 'if-none-match': '*' } }, { ...fault, delay: letGo.promise });
    const ended = upload([program.write('a.txt', content)]);
    await expect.poll(() => aws.requests(writes).length, { timeout: 30_000 }).toBe(1);
    await bucket.put('a.txt', 'of somebody else');
    letGo.resolve();
    expect((await ended).results).toMatchObject([
      {
        preconditionFailed: true,
        error: 'An object with this name has appeared on S3 meanwhile; nothing was overwritten.',
      },
    ]);
    // For large files the stored parts have to go as well, or they would stay in the bucket
    // unseen.
    expect([await bucket.objects(), await bucket.unfinished()]).toEqual([
      { 'a.txt': 'of somebody else' },
      [],
    ]);
  });

  it('does without conditions where they are refused, and sends no small file twice for that', async () => {
    aws.fault({ headers: { 'if-none-match': '*' } }, ignorant);
    await upload([program.write('first', '1'), program.write('film', large)]);
    // The reset clears the recorded requests and the fault, so the fault is set once more. The
    // program stays the same and has learnt from the first upload. A single `PutObject` for the
    // second shows that no conditional attempt came before it.
    aws.reset();
    aws.fault({ headers: { 'if-none-match': '*' } }, ignorant);
    expect(await upload([program.write('second', '2')])).toMatchObject({ overallSuccess: true });
    expect(aws.requests('PutObject')).toHaveLength(1);
    expect(await bucket.objects()).toEqual({ film: large.length, first: '1', second: '2' });
  });

  it.each([
    { status: 403, code: 'AccessDenied' },
    { status: 405, code: 'MethodNotAllowed' },
  ])('uploads where it cannot look at objects: %j', async (refusal) => {
    aws.fault('HeadObject', refusal);
    // The small file has neither a look at the object nor a condition to rely on, and must go up
    // all the same. The fault names `PutObject` alone, so completing the large file may still
    // carry the condition.
    aws.fault({ operation: 'PutObject', headers: { 'if-none-match': '*' } }, ignorant);
    const outcome = await upload([program.write('small', '1'), program.write('film', large)]);
    expect(outcome).toMatchObject({ overallSuccess: true });
    expect(await bucket.objects()).toEqual({ film: large.length, small: '1' });
  });
});

it('waits for a server that does not answer yet', async () => {
  // The first four looks are turned away with 503 and the next one is answered. The session has to
  // outlast them, and the free name must still be guarded with `*` afterwards.
  aws.fault('ListObjectsV2', { times: 4, status: 503, code: 'SlowDown' });
  const outcome = await upload([program.write('a.txt', 'a')]);
  expect(outcome.overallSuccess).toBe(true);
  expect(conditions()).toEqual({ 'a.txt': '*' });
});

it('sends nothing where the look for what is there answers something else', async () => {
  await bucket.put('forgetful/a.txt', 'old');
  const { results } = await upload([program.write('a.txt', 'new')], 'forgetful/');
  const error = 'Asked for "forgetful/a.txt" alone, the server also listed "taxes". Its answer was not used.';
  // An answer about another key says nothing about `forgetful/a.txt`, which does exist. Reading it
  // as a free name would be wrong, so the file fails before any write is sent.
  expect(results).toEqual([{ s3Key: 'forgetful/a.txt', success: false, error }]);
  expect(aws.requests('PutObject')).toEqual([]);
});

it('lets everybody read what goes to a web site', async () => {
  const WebsiteConfiguration = { IndexDocument: { Suffix: 'index.html' } };
  await aws.client().send(new PutBucketWebsiteCommand({ Bucket: bucketName, WebsiteConfiguration }));
  mkdirSync(join(program.folder, 'empty'));
  await upload([program.write('a.html', 'a'), program.write('b.html', 'b'), join(program.folder, 'empty')]);
  // The three writes are the two files and the object that stands for the empty folder, which
  // needs the same access.
  expect(aws.requests('PutObject').map(({ headers }) => headers['x-amz-acl'])).toEqual(
    Array(3).fill('public-read'),
  );
  // One look at the bucket's web site settings serves all three writes of the session.
  expect(aws.requests('GetBucketWebsite')).toHaveLength(1);
});

it('sends each file once when a folder is dropped twice', async () => {
  const letGo = holdBack();
  await program.dropAlbum();
  await started();
  await program.drop([join(program.folder, 'album')]);
  // The second drop ends while the first is still held, because its files are on their way
  // already. It still counts as a success, and the seven writes at the end show that nothing went
  // twice.
  await expect.poll(() => program.outcomes.length).toBe(1);
  letGo();
  await expect.poll(() => program.outcomes.length).toBe(2);
  expect(program.outcomes.map(({ overallSuccess }) => overallSuccess)).toEqual([true, true]);
  expect(aws.requests('PutObject')).toHaveLength(album.length);
});

it('ends files that wait as the user wishes, and goes on behind one that has gone', async () => {
  const letGo = holdBack();
  await program.dropAlbum();
  await started();
  // The first three files are held on their way, so these three are still waiting. Pausing and
  // cancelling them has to work without a request to stop.
  const [paused, cancelled, gone] = ['album/4', 'album/5', 'album/6'] as const;
  expect(await program.api.pauseUpload(program.address(paused))).toEqual({ success: true });
  expect(await program.api.cancelUpload(program.address(cancelled))).toEqual({ success: true });
  unlinkSync(join(program.folder, gone));
  letGo();
  await expect.poll(() => program.outcomes.length).toBe(1);
  // `album/7` stands behind the file that has gone. Its arrival shows that one failure does not
  // end the queue.
  expect(Object.keys(await bucket.objects())).toEqual(['album/1', 'album/2', 'album/3', 'album/7']);
  const failures = program.outcomes[0]!.results.filter(({ success }) => !success);
  expect(failures).toMatchObject([
    { s3Key: paused, paused: true },
    { s3Key: cancelled, manuallyCanceled: true },
    { s3Key: gone, error: expect.stringContaining('File not found') },
  ]);
  expect(program.heard('onUploadFileComplete').filter(({ success }) => !success)).toMatchObject(failures);
  // The paused file alone is left in the list of transfers, as it can be taken up again.
  expect(program.journal.listTransfers()).toMatchObject([
    { key: paused, status: 'interrupted', resumable: true },
  ]);

  const filePath = join(program.folder, paused);
  expect(await program.api.retryFileUpload({ ...program.address(paused), filePath })).toMatchObject({
    success: true,
  });
  // Still one entry: the retry went on with the paused one instead of adding another beside it.
  expect(program.journal.listTransfers().map(({ status }) => status)).toEqual(['completed']);
  // What is cancelled can be chosen again.
  const items = [{ name: cancelled, path: join(program.folder, cancelled) }];
  await program.api.startFileUploads({ bucketName, s3BasePrefix: '', items });
  // Four files from the first run, the paused one and the cancelled one make six. `album/6` has no
  // source any more.
  await expect.poll(async () => Object.keys(await bucket.objects())).toHaveLength(6);
});

it('cancels everything, leaves nothing to go on with, and names what can be sent again', async () => {
  const letGo = holdBack();
  await program.dropAlbum();
  await started();
  // Called before the release, as the held files could otherwise finish and let waiting ones
  // start. The three writes counted below show that none of the four others began.
  const stopped = program.api.cancelAllUploads();
  letGo();
  expect(await stopped).toEqual({ success: true });
  await expect.poll(() => program.outcomes.length).toBe(1);
  expect(program.uploads.hasActiveUploads()).toBe(false);
  expect(aws.requests('PutObject')).toHaveLength(3);
  expect(readdirSync(join(program.userDataFolder, 'upload-sessions'))).toEqual([]);
  const [{ counts, isStopped, results } = {}] = program.outcomes;
  const cancelled = results!.filter(({ manuallyCanceled }) => manuallyCanceled);
  expect(isStopped).toBe(true);
  // Taken from the results rather than fixed: files that finished and files that were cancelled
  // must together make up the seven.
  expect(counts).toMatchObject({ canceled: cancelled.length, completed: album.length - cancelled.length });
  const [{ files } = {}] = program.heard('onUploadsCanceled') as Partial<CanceledFiles>[];
  // The window is given the local path with each key, which is all it needs to offer the four
  // waiting files again.
  expect(files).toEqual(
    album.slice(3).map((name) => ({ s3Key: `album/${name}`, filePath: join(program.folder, 'album', name) })),
  );

  const items = files!.map(({ s3Key, filePath }) => ({ name: s3Key, path: filePath }));
  // The owner goes along with the files, so Bob cannot send them into a bucket of the same name
  // under his own account. The same request succeeds once Ada is back.
  const again = { bucketName, s3BasePrefix: '', items, owner: program.owner };
  program.signIn('bob');
  expect(await program.api.startFileUploads(again)).toEqual({
    success: false,
    error: 'This belongs to “ada” at Amazon S3. Sign in there to go on with it.',
  });
  program.signIn('ada');
  expect(await program.api.startFileUploads(again)).toEqual({ success: true });
  await expect.poll(() => program.outcomes[1]?.counts.completed).toBe(4);
});

// The number is how many files have arrived while Bob is signed in. In the second case the three
// held writes come back with an expired token, so all seven are left for Ada instead of four.
it.each([
  ['finishes what it has begun and rests', 3, undefined],
  ['rests, also with what its old keys cannot finish,', 0, { status: 400, code: 'ExpiredToken' }],
])('%s while somebody else is signed in', async (_, finished, fault) => {
  const letGo = holdBack(fault);
  // Taken while Ada is signed in, so it points to her upload. An address taken under Bob reaches
  // nothing of hers, as the cancelling of `album/7` shows.
  const ofAda = program.address('album/6');
  await program.dropAlbum();
  await started();
  program.signIn('bob');
  const told = program.heard('onUploadFileComplete');
  // Read right after the sign-in, without waiting. The four files that had not begun are reported
  // as paused, together with the name of the profile they wait for; the three on their way are not
  // among them.
  expect(told.map(({ paused, waitsFor }) => [paused, waitsFor])).toEqual(Array(4).fill([true, '“ada”']));
  letGo();
  const ended = () => program.heard('onUploadFileComplete').filter(({ waitsFor }) => !waitsFor);
  await expect.poll(() => ended().length).toBe(3);
  expect(Object.keys(await bucket.objects())).toHaveLength(finished);
  // Bob's sign-out is not kept waiting, and ends nothing of Ada's.
  expect(program.uploads.isActive()).toBe(false);
  // Both calls succeed under Bob, yet the count of Ada's files stays at seven less those finished.
  expect(await program.api.cancelAllUploads()).toEqual({ success: true });
  expect(await program.api.cancelUpload(program.address('album/7'))).toEqual({ success: true });
  expect(await program.uploads.listOwned()).toMatchObject([
    { owner: { identity: 'ada' }, kind: 'uploads', count: album.length - finished },
  ]);
  expect(program.ownedChanges).toBe(3);
  expect(await program.api.cancelUpload(ofAda)).toEqual({ success: true });
  expect(program.ownedChanges).toBe(4);
  expect(await program.uploads.listOwned()).toMatchObject([{ count: album.length - finished - 1 }]);
  // Cleared before Ada returns, as the fault of the second case would refuse her files again.
  aws.reset();
  program.signIn('ada');
  expect(program.uploads.isActive()).toBe(true);
  await expect.poll(() => program.outcomes.length).toBe(1);
  // Seven files less the cancelled `album/6` make six, whichever of them arrived before she came
  // back.
  expect(program.outcomes[0]!.counts).toMatchObject({ completed: album.length - 1, canceled: 1 });
  expect(Object.keys(await bucket.objects())).toHaveLength(album.length - 1);
});

it('tries an upload again only where it began, as the window was told', async () => {
  program.signIn('ada', aws.endpoint);
  const filePath = program.write('a.txt', 'of Ada');
  aws.fault('PutObject', { status: 403, code: 'AccessDenied' });
  await upload([filePath]);
  aws.reset();
  holdBack();
  const ended = program.api.retryFileUpload({ ...program.address('a.txt'), filePath });
  await expect.poll(() => aws.requests('PutObject').length).toBe(1);
  await Promise.all([program.api.cancelUpload(program.address('a.txt')), ended]);
  aws.reset();
  const { owner } = program.heard('onUploadFileComplete')[0]!;
  // The window can learn the owner from the event or from the list of transfers. Either must lead
  // to the same refusal, so both are tried.
  const told = [owner, program.journal.listTransfers()[0]] as RecordedOwner[];

  program.signIn('bob');
  await bucket.put('a.txt', 'of Bob');
  // Names the recorded owner, not whoever is signed in. Without it, Ada's file would replace Bob's
  // object of the same name.
  const retry = (owner: RecordedOwner) =>
    program.api.retryFileUpload({ bucketName, s3Key: 'a.txt', filePath, owner });
  const error = `This belongs to “ada” at ${aws.endpoint}. Sign in there to go on with it.`;
  expect(await Promise.all(told.map(retry))).toEqual(told.map(() => ({ success: false, error })));
  expect(await bucket.objects()).toEqual({ 'a.txt': 'of Bob' });
  program.signIn('ada', aws.endpoint);
  // The upload was to replace nothing. Who goes on with it after hearing of Bob's wants to.
  expect(await retry(told[0]!)).toMatchObject({ preconditionFailed: true });
  expect(await retry(told[0]!)).toMatchObject({ success: true });
  expect(await bucket.objects()).toEqual({ 'a.txt': 'of Ada' });
});

it('goes on with renewed keys of the same profile where the old ones have stopped', async () => {
  const filePath = program.write('film', 'x'.repeat(6 * MiB));
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  const film = { ...program.address('film'), filePath };
  const ended = program.api.retryFileUpload(film);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(1);
  await Promise.all([program.api.pauseUpload(film), ended]);
  letGo.resolve();
  aws.reset();

  // The keys change and the profile stays `ada`. Uploads belong to the profile, so the
  // half-finished one is still hers.
  program.signIn('ada with new keys', undefined, 'ada');
  expect(await program.api.retryFileUpload(film)).toMatchObject({ success: true });
  // No new multipart upload is opened, so the part stored with the old keys is used.
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  expect(await bucket.unfinished()).toEqual([]);
  expect(program.journal.listTransfers().map(({ status }) => status)).toEqual(['completed']);
});

it('sends a folder to a second server while the first one still receives it', async () => {
  const letGo = holdBack();
  await program.dropAlbum();
  await started();
  program.signIn('bob', aws.endpoint);
  await program.dropAlbum();
  // Each of the first three keys is expected twice, once for each sign-in. So the limit of three
  // files at a time does not span both servers, and equal keys at another endpoint are not taken
  // for a repeated drop.
  const twice = album.slice(0, 3).flatMap((name) => Array(2).fill(`album/${name}`));
  await expect
    .poll(() =>
      aws
        .requests('PutObject')
        .map(({ key }) => key)
        .sort(),
    )
    .toEqual(twice);
  letGo();
});

it('makes folders with the keys of nobody else', async () => {
  mkdirSync(join(program.folder, 'empty'));
  const letGo = Promise.withResolvers<void>();
  // Holds the work on the folder at a point before anything is written, so that the sign-in can
  // change in between.
  aws.fault('HeadBucket', { delay: letGo.promise });
  await program.drop([join(program.folder, 'empty')]);
  await expect.poll(() => aws.requests('HeadBucket').length).toBe(1);
  program.signIn('bob');
  letGo.resolve();
  await expect.poll(() => aws.requests('GetBucketWebsite').length).toBe(1);
  // Polling cannot show that something does not happen, so a wrongly written folder gets 200 ms to
  // appear.
  await sleep(200);
  expect(await bucket.objects()).toEqual({});
  program.signIn('ada');
  // Ada's return alone sets the folder going again; no call to resume is made.
  await expect.poll(() => bucket.objects()).toEqual({ 'empty/': '' });
});

it('lets those upload a file again who may not throw away what they have cancelled', async () => {
  const filePath = program.write('film', 'x'.repeat(6 * MiB));
  const letGo = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: letGo.promise });
  // The upload can be cancelled, but its stored part cannot be removed, as with users who lack the
  // right to abort.
  aws.fault('AbortMultipartUpload', { status: 403, code: 'AccessDenied', message: 'Not you' });
  const ended = program.api.retryFileUpload({ ...program.address('film'), filePath });
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(1);
  await Promise.all([program.api.cancelUpload(program.address('film')), ended]);
  letGo.resolve();
  // Such users hear of it, and can sign out all the same.
  expect(await program.uploads.stop()).toEqual({ success: false, error: expect.stringContaining('Not you') });
  // The failed clean-up is reported once. The second call succeeds, so it cannot keep the user
  // from signing out.
  expect(await program.uploads.stop()).toEqual({ success: true });

  expect(await upload([filePath])).toMatchObject({ overallSuccess: true });
  expect(await bucket.objects()).toEqual({ film: 6 * MiB });
  const rows = async () => Object.values(await program.resumeJournal.getUploadState());
  // The row of the cancelled upload outlives the new upload of the same file. It is kept for
  // another try at the clean-up, which succeeds below once the refusal is lifted.
  await expect.poll(rows).toMatchObject([{ canceled: true, cleanupError: 'Not you' }]);
  aws.reset();
  await program.api.resumePendingUploads();
  await expect.poll(rows).toEqual([]);
});
