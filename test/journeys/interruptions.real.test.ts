/*
 * Interrupts uploads and downloads in the middle and checks that they end with the right bytes and
 * without doing finished work again. The interruptions are a disk that takes no more, a target
 * that cannot be replaced, files edited while they are sent, a stopped process and a lost network.
 * Faults in the local AWS hold a transfer at a known point, the test then changes something, and
 * afterwards the requests noted by that AWS show what was asked for again. A reset before the
 * second half clears those notes, so they tell of the continuation only.
 */
import { type ChildProcess, execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { dropFiles } from '../support/dropFiles.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const MiB = 2 ** 20;
/** So large that it is received in ranges and sent in four parts. */
const film = randomBytes(16 * MiB);

// Less than the half minute after which a silent connection is given up: who wakes up should not wait for that.
const patience = 25_000;
// This is the default for expect.poll alone; the waitFor calls of Playwright keep their own
// limits.
vi.setConfig({ expect: { poll: { timeout: patience } } });

let aws: LocalAws;

beforeAll(async () => {
  aws = await startLocalAws();
});
// All tests share one AWS, so faults, notes and objects of the test before must go before the film
// is stored afresh.
beforeEach(async () => {
  aws.reset();
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'film.mov', Body: film }));
});
afterAll(() => aws.stop());

/** Starts the program with the bucket in its window. It saves downloads as that file. */
async function openBucket(saveAs = ''): Promise<RunningApp> {
  const app = await launchApp({
    env: { ...aws.env, CORVANE_DEMO_SESSION: '1' },
    dialogs: [{ save: saveAs }],
  });
  await app.page.getByRole('button', { name: 'Select bucket: photos' }).click();
  // The row must be there before a test goes on: uploads are dropped on it and the download starts
  // from it.
  await filmIn(app.page).waitFor();
  return app;
}

const filmIn = (page: Page): Locator => page.getByRole('row', { name: 'Open object film.mov' });

async function upload(page: Page, paths: string[]): Promise<void> {
  await dropFiles(filmIn(page), paths);
  await approveCosts(page);
}

async function download(page: Page): Promise<void> {
  await filmIn(page).hover();
  await page.getByRole('button', { name: 'Download film.mov' }).click();
  await approveCosts(page);
}

const openTransfers = (page: Page) => page.getByRole('button', { name: /^Transfers:/ }).click();

async function retryDownload(page: Page): Promise<void> {
  await openTransfers(page);
  await page.getByRole('button', { name: /^Retry Download/ }).click();
  await approveCosts(page);
}

/**
 * What has arrived is collected under this name beside the target, and the tests read its size to
 * see how far a download is.
 */
const partOf = (file: string) => `${file}.mirelo-part`;
/**
 * A file that does not exist counts as 0 bytes, so a poll may begin before the download has
 * created it.
 */
const sizeOf = (file: string) => (existsSync(file) ? statSync(file).size : 0);
const isFilm = (file: string) => sizeOf(file) === film.length && readFileSync(file).equals(film);
/** Where the ranges begin that were asked for. */
const rangeStarts = () => aws.requests('GetObject').map(({ headers }) => Number(/\d+/.exec(headers.range!)));

interface Disk {
  folder: string;
  /** Lets nothing more be written there, until the returned function is called. */
  fill(program: ChildProcess): () => void;
}

function smallDisk(): Disk {
  const folder = temporaryFolder();
  // The 24 MiB hold the film of 16 MiB while the filler is away. Mounting needs special rights;
  // where they are missing this throws and the test is skipped.
  execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=24m', 'tmpfs', folder], { stdio: 'pipe' });
  onTestFinished(() => void execFileSync('umount', [folder]));
  const filler = join(folder, 'filler');
  const fill = () => {
    const fillOn = () => {
      // Appends 64 KiB at a time and has no other end than the error of a full disk, which the
      // expectation below demands.
      for (;;) appendFileSync(filler, Buffer.alloc(MiB / 16));
    };
    expect(fillOn).toThrow('ENOSPC');
    return () => rmSync(filler);
  };
  return { folder, fill };
}

function diskForSmallFiles(): Disk {
  const fill = ({ pid }: ChildProcess) => {
    // The colon after the number sets the soft limit only. The hard limit stays as it was, and so
    // the soft one can be raised again later.
    const limit = (bytes: number | string) => execFileSync('prlimit', [`--pid=${pid}`, `--fsize=${bytes}:`]);
    // From here the system refuses this one process any write beyond 2 MiB in a file, though the
    // disk itself has room. The film needs 16 MiB.
    limit(2 * MiB);
    return () => limit('unlimited');
  };
  return { folder: temporaryFolder(), fill };
}

it.for([
  [
    'is full',
    smallDisk,
    'is full. What has arrived is kept: free some space there, then Retry the download in Transfers.',
  ],
  ['takes no large files', diskForSmallFiles, 'The file is larger than this disk can hold as one file.'],
] as const)('a download goes on after the disk %s', async ([, makeDisk, sentence], { skip }) => {
  let disk: Disk;
  try {
    disk = makeDisk();
  } catch (error) {
    return skip(`This system does not allow it: ${error}`);
  }
  const file = join(disk.folder, 'film.mov');
  writeFileSync(file, 'the old film');
  await using app = await openBucket(file);
  aws.throttle(8 * MiB);
  await download(app.page);
  // The disk may fill up only once something has arrived, as the test is about keeping that.
  await expect.poll(() => sizeOf(partOf(file))).toBeGreaterThan(0);
  const makeRoom = disk.fill(app.main);
  await app.page.getByRole('alert').getByText(sentence).waitFor();
  // The old file must be untouched while the download is incomplete: the new bytes go into the
  // partial file only.
  expect(readFileSync(file, 'utf8')).toBe('the old film');
  const kept = sizeOf(partOf(file));
  expect(kept).toBeGreaterThan(0);

  makeRoom();
  // Besides ending the slow connection this forgets the earlier requests, so rangeStarts below
  // sees those of the retry alone.
  aws.reset();
  await retryDownload(app.page);
  await expect.poll(() => isFilm(file)).toBe(true);
  // The retry must begin exactly where the partial file ends. With 5 MiB kept, for example, the
  // lowest range would start at byte 5242880.
  expect(Math.min(...rangeStarts())).toBe(kept);
});

it.for([
  [
    'a folder has taken its place',
    (file: string) => {
      rmSync(file);
      // A file cannot be renamed over a folder, so the finished download finds its place taken.
      mkdirSync(join(file, 'folder'), { recursive: true });
      return () => rmSync(file, { recursive: true, force: true });
    },
  ],
  [
    'nobody may replace the old file',
    (file: string) => {
      // The immutable flag forbids even root to change, rename or remove the file. Where the flag
      // cannot be set the command fails and the test is skipped.
      execFileSync('chattr', ['+i', file], { stdio: 'pipe' });
      return () => void execFileSync('chattr', ['-i', file]);
    },
  ],
] as const)('a download that is complete waits while %s', async ([, block], { skip }) => {
  const file = join(temporaryFolder(), 'film.mov');
  writeFileSync(file, 'the old film');
  await using app = await openBucket(file);
  const blocked = Promise.withResolvers<void>();
  // Replies are held back until the promise resolves, which leaves time to block the target after
  // the download has begun and before it can end.
  aws.fault('GetObject', { delay: blocked.promise });
  await download(app.page);
  await expect.poll(() => aws.requests('GetObject').length).toBeGreaterThan(0);
  let unblock: () => void;
  try {
    unblock = block(file);
  } catch (error) {
    return skip(`This system does not allow it: ${error}`);
  }
  // This also cleans up when an expectation fails. After a good run it is the second call, so each
  // unblock function has to bear being called twice.
  onTestFinished(unblock);
  blocked.resolve();
  const sentence = `film.mov was downloaded and verified, but ${file} is in use or can't be replaced`;
  await app.page.getByRole('alert').getByText(sentence).waitFor();
  // Everything has arrived and is whole; only the last step, putting it in the place of the old
  // file, is missing.
  expect(isFilm(partOf(file))).toBe(true);

  unblock();
  aws.reset();
  await retryDownload(app.page);
  await expect.poll(() => isFilm(file)).toBe(true);
  // The retry had the complete partial file to work with, so not a single request for the object
  // may have been made since the reset.
  expect(aws.requests('GetObject')).toEqual([]);
});

it('files that are changed during their upload arrive as they are in the end', async () => {
  const folder = temporaryFolder();
  // Three ways in which a file can change: other bytes at the same length, more bytes at the end,
  // and a different, shorter file moved into its place.
  const changes = {
    'edited.mov': (path: string) => {
      const content = readFileSync(path);
      // Only 100 bytes from the middle on differ and the length stays at 16 MiB, so the size alone
      // cannot give this change away.
      randomBytes(100).copy(content, 8 * MiB);
      writeFileSync(path, content);
    },
    'longer.mov': (path: string) => appendFileSync(path, randomBytes(1000)),
    'replaced.mov': (path: string) => {
      writeFileSync(`${path}.new`, randomBytes(13 * MiB));
      renameSync(`${path}.new`, path);
    },
  };
  const files = Object.entries(changes).map(([Key, change]) => ({ Key, path: join(folder, Key), change }));
  for (const { path } of files) writeFileSync(path, film);
  await using app = await openBucket();
  const changed = Promise.withResolvers<void>();
  // Part 2 of each of the three uploads is held back, so none of them can be completed before its
  // file has changed.
  aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { times: 3, delay: changed.promise });
  const paths = files.map(({ path }) => path);
  await upload(app.page, paths);
  // Three files of four parts make 12, less the 3 held back makes 9. By then the other parts have
  // arrived with the old content, and sending only the rest would give a mixture.
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(9);
  for (const { path, change } of files) change(path);
  changed.resolve();

  await app.page.getByText('3 done').waitFor({ timeout: patience });
  const client = aws.client();
  for (const { Key, path } of files) {
    const { Body } = await client.send(new GetObjectCommand({ Bucket: 'photos', Key }));
    expect(readFileSync(path).equals(await Body!.transformToByteArray()), Key).toBe(true);
  }
  // An upload that was given up because of the change must have been aborted too, or it would
  // still be listed here.
  const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
  expect(Uploads).toEqual([]);
});

it.for([
  [
    'the computer has slept',
    async ({ main }: RunningApp) => {
      // SIGSTOP halts the main process without its noticing, much as sleep does: no timer fires
      // and no data is read until SIGCONT.
      main.kill('SIGSTOP');
      await sleep(11_000);
      main.kill('SIGCONT');
    },
  ],
  [
    'the network was gone',
    async ({ page }: RunningApp) => {
      const reconnect = await aws.disconnect();
      await openTransfers(page);
      // Once in the list of uploads, and once among the transfers.
      await expect.poll(() => page.getByText('Waiting for the network…').count()).toBe(2);
      await reconnect();
    },
  ],
] as const)('transfers go on by themselves after %s', async ([, interrupt]) => {
  const folder = temporaryFolder();
  const [sent, received] = [join(folder, 'sent.mov'), join(folder, 'received.mov')];
  writeFileSync(sent, film);
  await using app = await openBucket(received);
  // Only the first part and the first range come through. Then nothing moves on any connection.
  const frozen = [
    aws.fault(
      { operation: 'UploadPart', query: { partNumber: /[^1]/ } },
      { cutRequestAfter: MiB, freeze: true },
    ),
    aws.fault(
      { operation: 'GetObject', headers: { range: /=[^0]/ } },
      { cutReplyAfter: MiB / 16, freeze: true },
    ),
  ];
  // Of the four parts /[^1]/ holds back 2, 3 and 4, and /=[^0]/ each range that does not begin at
  // byte 0.
  await upload(app.page, [sent]);
  await download(app.page);
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(1);
  await expect.poll(() => sizeOf(partOf(received))).toBeGreaterThan(0);
  const kept = sizeOf(partOf(received));
  for (const thaw of frozen) thaw();
  // This is not awaited yet. The function runs up to its first await, so the interruption has been
  // set going before the reset clears the noted requests.
  const interruption = interrupt(app);
  aws.reset();
  await interruption;

  await expect.poll(() => isFilm(received)).toBe(true);
  await expect.poll(() => aws.requests({ operation: 'CompleteMultipartUpload', status: 200 }).length).toBe(1);
  // Nothing that was on disk before the interruption may be fetched again.
  expect(Math.min(...rangeStarts())).toBeGreaterThanOrEqual(kept);
  // No new upload may be started: the old one goes on, with part 1 still in it.
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  // A set is compared because a part may be tried more than once. What counts is that 2, 3 and 4
  // were sent and 1 was not.
  expect(new Set(aws.requests('UploadPart').map(({ query }) => query.partNumber))).toEqual(
    new Set(['2', '3', '4']),
  );
});
