/*
 * Sends the window's requests for downloads of many objects to a program under test, and checks
 * the replies, the saved files and the requests that reached the S3 storage. The storage is
 * started once for all tests, while the objects are put and `program` is made anew before each. A
 * test that downloads goes from `plan` through `execute` to `ended`, which polls the job list
 * until the job has the expected status. `aws.fault` holds or refuses chosen requests, so that a
 * test can act while others are under way.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { DeleteObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { DownloadSelection, ExecuteDownloadRequest } from '@corvane/bridge/transfers/multiDownload.ts';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { halfMove, refusalOfHalfMove } from '../../testing/testHalfMove.ts';
import { TestMultiDownloads } from './testMultiDownloads.ts';

const bucketName = 'album';
/** The day, which stays the same until the test ends. */
function today(): string {
  // Only `Date` is faked, so the timers that polling and network requests depend on go on. The
  // frozen date keeps the expected name right even when a test runs past midnight.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  return new Date().toISOString().slice(0, 10);
}
const folder = (key: string): DownloadSelection => ({ key, isFolder: true });
const file = (key: string): DownloadSelection => ({ key, isFolder: false });

let program: TestMultiDownloads;

const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });

beforeEach(async () => {
  // The keys that end in a slash are empty folder markers, which the planning leaves out. The two
  // `b.txt` would get one path on disk, where a doubled slash counts as a single one.
  for (const key of ['2026/', '2026/a.txt', '2026/may/b.txt', '2026/may//b.txt', 'empty/', 'notes.txt']) {
    await put(key, key.endsWith('/') ? '' : `in ${key}`);
  }
  program = new TestMultiDownloads(aws.credentials);
  program.chosen = join(program.folder, 'chosen');
  mkdirSync(program.chosen);
});

afterEach(async () => {
  await program.work.stop();
  program[Symbol.dispose]();
});

async function put(Key: string, Body: string, more = {}): Promise<void> {
  await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body, ...more }));
}

async function remove(Key: string): Promise<void> {
  await aws.client().send(new DeleteObjectCommand({ Bucket: bucketName, Key }));
}

async function plan(...selections: DownloadSelection[]) {
  const reply = await program.multi.multiDownloadPlan({ bucketName, selections });
  return reply.success ? reply.plan : expect.fail(reply.error);
}

async function execute(request: Partial<ExecuteDownloadRequest> & { planId: string }) {
  return program.multi.multiDownloadExecute({ confirm: true, ...request });
}

/**
 * Without `output` the download becomes a ZIP file.
 */
async function start(output: 'folder' | undefined, ...selections: DownloadSelection[]) {
  const reply = await execute({ planId: (await plan(...selections)).id, output });
  return reply.success ? reply : expect.fail(reply.error);
}

async function job(id: string) {
  const reply = await program.multi.multiDownloadListJobs();
  return reply.success ? reply.jobs.find((each) => each.id === id) : expect.fail(reply.error);
}

/** Waits until a job has stopped by itself. */
async function ended(id: string, status: string) {
  // A job that is not listed gives `undefined`, which equals no status, so the polling goes on
  // until its time is up.
  await expect.poll(async () => (await job(id))?.status).toBe(status);
}

/**
 * Gives the paths relative to `path`: the slice cuts off its length and one separator. They are
 * sorted because the order of a directory listing is not fixed, and empty folders do not show up.
 */
const filesIn = (path: string) =>
  readdirSync(path, { recursive: true, withFileTypes: true })
    .filter((found) => found.isFile())
    .map(({ parentPath, name }) => join(parentPath, name).slice(path.length + 1))
    .sort();

// `2026/` covers `2026/a.txt` and `2026/may/`, which leaves one folder to list and one file to
// look at. The sizes are 12 + 13 + 18 + 17 = 60 bytes, each the length of the key and 3 for the
// text before it. `2026/may//b.txt` comes first in key order, so it gets the plain name and the
// other one ` (2)`.
test('finds each selected object once', async () => {
  const found = await plan(file('notes.txt'), file('2026/a.txt'), folder('2026/may/'), folder('2026/'));
  expect(found).toEqual({
    id: expect.stringMatching(/^download_/),
    objectCount: 4,
    totalBytes: 60,
    sample: ['notes.txt', '2026/a.txt', '2026/may//b.txt', '2026/may/b.txt'].map((key) => ({
      key,
      size: key.length + 3,
      eTag: expect.any(String),
      archivePath:
        { '2026/may/b.txt': '2026/may/b (2).txt', '2026/may//b.txt': '2026/may/b.txt' }[key] ?? key,
    })),
  });
  // What lies in another selected folder is not asked for again.
  expect(aws.requests({ operation: /^(ListObjectsV2|HeadObject)$/ })).toHaveLength(2);
});

// `empty/` holds just its own marker, which the listing skips, so nothing is left to download. One
// missing file refuses the whole selection, though `notes.txt` is there.
test.each<[string, DownloadSelection[]]>([
  ['Select at least one file or folder', []],
  ['The selection contains no downloadable objects', [folder('empty/')]],
  [
    '“gone.txt” is not there any more. Refresh the list, and select again.',
    [file('notes.txt'), file('gone.txt')],
  ],
])('refuses to plan: %s', async (error, selections) => {
  expect(await program.multi.multiDownloadPlan({ bucketName, selections })).toEqual({
    success: false,
    error,
  });
});

// The newer plan selects a file, not a folder, so the delayed listings do not hold it up and it
// adds none to their count.
test.each([
  ['a sign-out', () => program.barrier.begin(), 'Stopped because you signed out.'],
  ['a newer plan', () => plan(file('notes.txt')), 'Another selection has taken the place of this one.'],
])('%s ends the planning', async (_, end, error) => {
  const answered = Promise.withResolvers<void>();
  // After this page another one would follow.
  aws.fault('ListObjectsV2', { delay: answered.promise });
  const selections = Array.from({ length: 20 }, (_, index) => folder(`${index}/`));
  const planning = program.multi.multiDownloadPlan({ bucketName, selections });
  // Of the 20 folders 8 are listed at once. The count must still be 8 at the end, which shows that
  // no lane sent another request after the planning was ended.
  await expect.poll(() => aws.requests('ListObjectsV2').length).toBe(8);
  await end();
  answered.resolve();
  expect(await planning).toEqual({ success: false, error });
  expect(aws.requests('ListObjectsV2')).toHaveLength(8);
});

test('downloads what was reviewed into a new folder, once', async () => {
  const name = `${bucketName}-${today()}`;
  mkdirSync(join(program.chosen!, name));
  const { id: planId } = await plan(folder('2026/'), file('notes.txt'));
  expect(await execute({ planId, confirm: false })).toMatchObject({ code: 'CONFIRMATION_REQUIRED' });
  // Both requests are sent before either is answered, and must share one job. After the success
  // the plan is dropped, so the next request finds it expired.
  const replies = await Promise.all([1, 2].map(() => execute({ planId, output: 'folder' })));
  const filePath = join(program.chosen!, `${name} (2)`);
  const reply = { success: true, filePath, output: 'folder', objectCount: 4, totalBytes: 60, started: true };
  const [{ jobId } = expect.fail()] = replies.flatMap((each) => (each.success ? each : []));
  expect(replies).toEqual([
    { ...reply, jobId },
    { ...reply, jobId },
  ]);
  expect(await execute({ planId })).toEqual({
    success: false,
    error: 'Download plan expired; review the selection again',
  });
  await ended(jobId, 'completed');
  expect(filesIn(filePath)).toEqual(['2026/a.txt', '2026/may/b (2).txt', '2026/may/b.txt', 'notes.txt']);
  expect(readFileSync(join(filePath, '2026/may/b (2).txt'), 'utf8')).toBe('in 2026/may/b.txt');
  expect(program.progress.at(-1)).toMatchObject({ id: jobId, jobId, status: 'completed' });
  // The destination can be taken again, as `startJob` gave it back when the job ended.
  expect(program.downloads.takeDestination(filePath)).toBe(true);
});

test('shows what was saved in the file manager, and runs nothing that has taken its place', async () => {
  const { jobId, filePath } = await start('folder', file('notes.txt'));
  await ended(jobId, 'completed');
  program.chosen = join(program.folder, 'notes.zip');
  const zip = await start(undefined, file('notes.txt'));
  await ended(zip.jobId, 'completed');
  for (const id of [jobId, zip.jobId])
    expect(await program.multi.multiDownloadShow(id)).toEqual({ success: true });
  // A script now lies where the folder was. Opening it must be refused, so `shown` still holds
  // just the two earlier entries.
  rmSync(filePath, { recursive: true });
  writeFileSync(filePath, '#!/bin/sh');
  expect(await program.multi.multiDownloadShow(jobId)).toEqual({
    success: false,
    error: `There is no folder ${filePath} any more.`,
  });
  expect(program.shown).toEqual([filePath, `${program.chosen} in its folder`]);
});

test('a plan can be used for 15 minutes, by whom it was made for', async () => {
  const { id: planId } = await plan(folder('2026/'));
  // The identity changes after the plan has been found, so it is the owner check just before the
  // job is created that refuses.
  program.meanwhile = () => {
    program.identity = 'grace';
    program.clients.setProfileName('other');
  };
  program.chosen += '/a.zip';
  expect(await execute({ planId })).toMatchObject({ error: expect.stringContaining('This belongs to') });
  program.identity = 'ada';
  program.chosen = undefined;
  // The refused try did not use up the plan, so this one gets as far as the dialog.
  expect(await execute({ planId })).toMatchObject({ error: 'User cancelled save dialog.' });
  // 15 minutes are 900,000 milliseconds, so the clock now stands past the end of the plan. The
  // reply speaks of the expired plan although `confirm` is false, as that is checked first.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 900_001 });
  try {
    expect(await execute({ planId, confirm: false })).toMatchObject({
      error: 'Download plan expired; review the selection again',
    });
  } finally {
    vi.useRealTimers();
  }
  expect(await program.multi.multiDownloadListJobs()).toEqual({ success: true, jobs: [] });
});

test('no two downloads write to one ZIP file', async () => {
  const zip = join(program.chosen!, 'a.zip');
  const proposed = `${bucketName}-${today()}.zip`;
  program.chosen = zip;
  // The fetches wait on a promise that never resolves, so the job cannot complete before `release`
  // is called.
  const release = aws.fault('GetObject', { delay: new Promise(() => {}) });
  const { jobId } = await start(undefined, folder('2026/'));
  expect(program.proposed.map((path) => basename(path))).toEqual([proposed]);
  expect(program.work.describeWork()).toMatchObject([{ phrase: 'downloads' }]);
  expect(await program.api.downloadObject({ bucketName, key: 'notes.txt' })).toMatchObject({
    error: expect.stringContaining('Another download is still writing there.'),
  });
  expect(await program.multi.multiDownloadHalt(jobId)).toMatchObject({ job: { status: 'paused' } });

  // The same file by another path, and a name without its end.
  program.chosen = join(dirname(zip), '..', 'chosen', 'a');
  const { id: planId } = await plan(file('notes.txt'));
  const belongs = { error: expect.stringContaining('a.zip belongs to a download that has not finished.') };
  // A paused job still owns its ZIP file, though it no longer writes to it.
  expect(await execute({ planId })).toMatchObject(belongs);
  writeFileSync(zip, 'the old file');
  expect(await execute({ planId })).toMatchObject({
    error: 'a.zip already exists. Choose it in the save dialog to replace it, or pick another name.',
  });
  release();
  expect(await program.multi.multiDownloadResume(jobId)).toMatchObject({ job: { status: 'running' } });
  // The user has never been asked about that file.
  await ended(jobId, 'failed');
  expect(readFileSync(zip, 'utf8')).toBe('the old file');
  // The first resume fails rather than replace the file that has turned up. Resuming once more
  // replaces it, without a message box.
  expect(await program.multi.multiDownloadResume(jobId)).toMatchObject({ job: { status: 'running' } });
  await ended(jobId, 'completed');
  expect(readFileSync(zip).subarray(0, 2).toString()).toBe('PK');
  expect(program.asked).toEqual([]);
  // The one request is that of the other plan.
  expect(aws.requests('HeadObject')).toHaveLength(1);
});

test('says before anything is fetched what is archived', async () => {
  await put('2026/old.txt', 'old', { StorageClass: 'GLACIER' });
  expect(
    await program.multi.multiDownloadPlan({ bucketName, selections: [file('2026/old.txt')] }),
  ).toMatchObject({
    error: expect.stringContaining('All selected objects are archived'),
  });
  // Answers to the next two questions, as indexes of their buttons: first Cancel, then Download
  // the Others.
  program.presses.push(1, 0);
  const { id: planId, objectCount } = await plan(folder('2026/'));
  expect(objectCount).toBe(4);
  // Cancelling the question ends like a closed save dialog and keeps the plan, so the next call
  // can use it for 3 of the 4 objects.
  expect(await execute({ planId, output: 'folder' })).toMatchObject({ error: 'User cancelled save dialog.' });
  expect(await execute({ planId, output: 'folder' })).toMatchObject({ success: true, objectCount: 3 });
  expect(program.asked[0]).toMatchObject({
    message: "1 of 4 objects can't be downloaded without being restored from the archive first.",
    detail: '2026/old.txt',
  });
});

test('a resume takes what has changed as it is now, if the user wants that', async () => {
  for (const name of ['changed', 'gone', 'archived', 'steady']) await put(`x/${name}`, name);
  const refuse = aws.fault(
    { operation: 'GetObject', key: 'x/steady' },
    { status: 403, code: 'AccessDenied' },
  );
  // The objects are changed while their fetches are held, so the job meets something other than
  // what was reviewed.
  const hold = Promise.withResolvers<void>();
  aws.fault({ operation: 'GetObject', key: /^x/ }, { delay: hold.promise });
  const { jobId, filePath } = await start('folder', folder('2026/'), folder('x/'));
  await put('x/changed', 'changed since');
  await remove('x/gone');
  await put('x/archived', 'archived', { StorageClass: 'DEEP_ARCHIVE' });
  hold.resolve();
  await ended(jobId, 'failed');
  const failed = await job(jobId);
  refuse();
  aws.reset();

  program.identity = 'grace';
  program.clients.setProfileName('other');
  const belongs = { error: expect.stringContaining('This belongs to') };
  expect(await program.multi.multiDownloadResume(jobId)).toMatchObject(belongs);
  program.identity = 'ada';
  program.presses.push(1, 0);
  // Cancel leaves the job exactly as it had failed.
  expect(await program.multi.multiDownloadResume(jobId)).toEqual({ success: true, job: failed });
  expect(program.asked[0]!.detail).toBe(
    [
      'Changed, and will be downloaded as they are now:\nx/changed',
      'No longer in the bucket, and will be left out:\nx/gone',
      'Archived, and will be left out unless you cancel and restore them first:\nx/archived',
    ].join('\n\n'),
  );
  expect(await program.multi.multiDownloadResume(jobId)).toMatchObject({ job: { status: 'running' } });
  await ended(jobId, 'completed');
  expect(filesIn(join(filePath, 'x'))).toEqual(['changed', 'steady']);
  expect(readFileSync(join(filePath, 'x/changed'), 'utf8')).toBe('changed since');
  // Counted since `aws.reset()`: the three files from `2026/` were saved by the first run and are
  // not fetched again.
  expect(
    aws
      .requests('GetObject')
      .map(({ key }) => key)
      .sort(),
  ).toEqual(['x/changed', 'x/steady']);
  expect(existsSync(join(filePath, '.mirelo-download'))).toBe(false);
});

// The planning already refuses, so there is no plan that could be executed.
test('a folder of which a part is still on its way is not downloaded as if it were whole', async () => {
  program.work.register(halfMove);
  const selections = [folder('new/')];
  expect(await program.multi.multiDownloadPlan({ bucketName: 'photos', selections })).toMatchObject(
    refusalOfHalfMove,
  );
});
