import { existsSync, mkdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import {
  startWebServer,
  type WebFault,
  type WebFile,
  type WebServer,
} from '../../../../test/support/webServer.ts';
import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import { bootedAt } from '../downloads/resumeState.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';
import { openUrlSpoolRecords } from './urlSpoolRecords.ts';
import { type StagingProgress, UrlStagings } from './urlStagings.ts';

const lastModified = 'Thu, 01 Jan 2026 00:00:00 GMT';
const film: WebFile = { content: 'abcdefghij', etag: '"1"', lastModified, contentType: 'video/mp4' };

/** One upload from this server, with a program of its own. */
function begin(web: WebServer, more: Partial<UrlSpoolRecord> = {}) {
  const userDataFolder = temporaryFolder();
  const records = openUrlSpoolRecords({
    ...storesIn(userDataFolder),
    secureStorage: new TestKeyring(),
    userDataFolder,
  });
  const record: UrlSpoolRecord = {
    id: 'one',
    identity: 'ann',
    endpoint: 'aws',
    profileName: null,
    bucketName: 'films',
    s3Key: 'film',
    region: 'eu-west-1',
    url: `${web.origin}/film?key=1`,
    headers: { Cookie: 'typed', range: 'bytes=7-' },
    status: 'downloading',
    onlyIfFree: true,
    flushedBytes: 0,
    createdAt: lastModified,
    updatedAt: lastModified,
    ...more,
  };
  records.save(record);
  const spool = records.spoolPathOf('one');
  const waits: number[] = [];
  const progress: StagingProgress[] = [];
  const services = {
    records,
    network: { networkOptionsSnapshot: () => undefined },
    sleep: async (milliseconds: number) => waits.push(milliseconds),
  };
  const stagings = new UrlStagings(services);
  return {
    spool,
    waits,
    progress,
    services,
    records,
    stagings,
    /** Leaves so much of a film in the spool, as an earlier run would have. */
    hold(text: string) {
      mkdirSync(dirname(spool), { recursive: true });
      writeFileSync(spool, text);
    },
    stage(by = stagings) {
      return by.stage(records.get('one')!, (report) => progress.push(report));
    },
    /** Settles when so much has come. */
    async arrived(length: number) {
      await expect.poll(() => statSync(spool).size).toBe(length);
    },
    status: () => records.get('one')?.status,
  };
}

const rangesOf = (web: WebServer) => web.requests.map(({ headers }) => headers.range);

it('fetches a source into its spool', async () => {
  const web = await startWebServer(film);
  const upload = begin(web);
  const staged = { outcome: 'staged', spoolPath: upload.spool, totalBytes: 10, contentType: 'video/mp4' };
  expect(await upload.stage()).toEqual(staged);
  expect(readFileSync(upload.spool, 'utf8')).toBe(film.content);
  const modes = [dirname(upload.spool), upload.spool].map((path) => statSync(path).mode & 0o777);
  if (process.platform !== 'win32') expect(modes).toEqual([0o700, 0o600]);
  expect(upload.records.get('one')).toMatchObject({ status: 'staged', expectedBytes: 10, flushedBytes: 10 });
  const statusMessage = 'Downloading source URL…';
  expect(upload.progress.at(0)).toEqual({ transferredBytes: 0, totalBytes: 0, statusMessage });
  expect(upload.progress.at(-1)).toEqual({ transferredBytes: 10, totalBytes: 10, statusMessage });

  expect(await upload.stage()).toEqual(staged);
  expect(web.requests).toHaveLength(1);
});

/** What the spool holds of `film`, what was known of it, and the ranges that are asked for then. */
const resumes: [string, Partial<WebFile> & WebFault, Partial<UrlSpoolRecord>, (string | undefined)[]][] = [
  ['the rest', {}, {}, ['bytes=4-']],
  ['the rest by its time', { etag: 'W/"1"' }, { etag: 'W/"1"' }, ['bytes=4-']],
  ['the rest in pieces', { longestRange: 4 }, {}, ['bytes=4-', 'bytes=8-']],
  ['nothing when all is there', {}, { expectedBytes: 4 }, []],
  [
    'all when nothing tells one version from another',
    {},
    { etag: undefined, lastModified: undefined },
    [undefined],
  ],
  ['all when the source has changed', { content: '0123456789' }, { etag: '"0"' }, ['bytes=4-']],
  [
    'all when it has changed and the server does not mind',
    { content: '0123456789', ignoresIfRange: true },
    { etag: '"0"' },
    ['bytes=4-', undefined],
  ],
  ['all when the server knows no ranges', { ignoresRange: true }, {}, ['bytes=4-']],
  ['all when the source is shorter by now', { content: 'abc' }, {}, ['bytes=4-', undefined]],
  ['what a power cut may have taken', {}, { flushedBytes: 2, bootedAt: 1 }, ['bytes=2-']],
];

it.each(resumes)('goes on after a restart, and fetches %s', async (_, served, known, ranges) => {
  const { content = film.content, etag = film.etag!, ...always } = served;
  const web = await startWebServer({ ...film, content, etag });
  web.always = always;
  const upload = begin(web, { etag: '"1"', lastModified, flushedBytes: 0, bootedAt: bootedAt(), ...known });
  upload.hold('abcd');
  expect(await upload.stage()).toMatchObject({ outcome: 'staged' });
  expect(readFileSync(upload.spool, 'utf8')).toBe(known.expectedBytes ? 'abcd' : content);
  expect(rangesOf(web)).toEqual(ranges);
});

it('takes a range that it has not asked for', async () => {
  const web = await startWebServer(film);
  const head = `HTTP/1.1 206 Partial Content\r\nLast-Modified: ${lastModified}\r\n`;
  web.next.push({ raw: `${head}Content-Range: bytes 0-9/10\r\nContent-Length: 10\r\n\r\n0123456789` });
  const upload = begin(web);
  expect(await upload.stage()).toMatchObject({ outcome: 'staged' });
  expect(readFileSync(upload.spool, 'utf8')).toBe('0123456789');
});

it('reads no further than a source is long', async () => {
  const web = await startWebServer(film);
  // The answer does not end.
  web.next.push({
    raw: 'HTTP/1.1 206 Partial Content\r\nContent-Range: bytes 4-9/10\r\n\r\nefghij and more',
  });
  const upload = begin(web, { etag: '"1"', bootedAt: bootedAt() });
  upload.hold('abcd');
  expect(await upload.stage()).toMatchObject({ outcome: 'staged' });
  expect(readFileSync(upload.spool, 'utf8')).toBe(film.content);
  expect(rangesOf(web)).toEqual(['bytes=4-', undefined]);
});

it('finds that all is there when the server had not said how much that is', async () => {
  const web = await startWebServer({ ...film, hasNoLength: true });
  const upload = begin(web, { etag: '"1"', bootedAt: bootedAt() });
  upload.hold('abcdefghij');
  expect(await upload.stage()).toMatchObject({ outcome: 'staged', totalBytes: 10 });
  expect(rangesOf(web)).toEqual(['bytes=10-']);
  const amounts = upload.progress.map(({ transferredBytes, totalBytes }) => [transferredBytes, totalBytes]);
  expect([amounts.at(0), amounts.at(-1)]).toEqual([
    [10, 0],
    [10, 10],
  ]);
});

it('leaves a source that has never sent anything to the user, and says in plain words what is wrong', async () => {
  const web = await startWebServer(film);
  const upload = begin(web, { url: web.origin.replace('http:', 'https:') });
  const error = 'No secure connection to the source server could be made. Check the URL.';
  expect(await upload.stage()).toEqual({ outcome: 'failed', error, resumable: true });
  expect(upload.status()).toBe('paused');
});

it('goes on where a connection has broken, as often as it takes', async () => {
  const web = await startWebServer(film);
  web.next.push({ cutAfter: 1 });
  web.always = { longestRange: 1 };
  const upload = begin(web, { etag: '"1"', bootedAt: bootedAt() });
  upload.hold('a');
  expect(await upload.stage()).toMatchObject({ outcome: 'staged' });
  expect(readFileSync(upload.spool, 'utf8')).toBe(film.content);
  expect(rangesOf(web).slice(-2)).toEqual(['bytes=8-', 'bytes=9-']);
});

it('takes no broken answer for the whole when the server has not said how much that is', async () => {
  const web = await startWebServer({ ...film, hasNoLength: true });
  web.next.push({ cutAfter: 4 });
  const upload = begin(web);
  expect(await upload.stage()).toMatchObject({ outcome: 'staged', totalBytes: 10 });
});

it('takes a source for lost that falls silent, but not before its first byte', async () => {
  const web = await startWebServer(film);
  web.next.push({ isSilent: true, holdAfter: 3 });
  const upload = begin(web);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const staging = upload.stage();
  await web.held();
  vi.advanceTimersByTime(3_600_000);
  web.release();
  await upload.arrived(3);
  expect(web.requests).toHaveLength(1);
  await expect
    .poll(() => {
      vi.advanceTimersByTime(60_000);
      return web.requests.length;
    })
    .toBe(2);
  expect(await staging).toMatchObject({ outcome: 'staged' });
  expect(rangesOf(web)).toEqual([undefined, 'bytes=3-']);
});

it('asks again after the computer has slept', async () => {
  const web = await startWebServer(film);
  web.next.push({ isSilent: true });
  const upload = begin(web);
  let wakeUp = () => {};
  const watchSleep = (listener: () => void) => {
    wakeUp = listener;
    return () => {};
  };
  const staging = upload.stage(new UrlStagings({ ...upload.services, watchSleep }));
  await web.held();
  wakeUp();
  expect(await staging).toMatchObject({ outcome: 'staged' });
});

it('waits for the user when the source refuses, and goes on with a fresh link', async () => {
  const web = await startWebServer(film);
  web.next.push({ status: 403, text: 'Request has expired' });
  const upload = begin(web, { etag: '"1"', bootedAt: bootedAt() });
  upload.hold('abcd');
  const error = expect.stringMatching(/^HTTP 403 Forbidden: The link has expired\./);
  expect(await upload.stage()).toEqual({ outcome: 'failed', error, resumable: false, needsLink: true });
  expect(upload.records.get('one')).toMatchObject({ status: 'source-error', sourceError: error });
  expect(upload.waits).toEqual([]);

  upload.records.save({ ...upload.records.get('one')!, url: `${web.origin}/film?key=2` });
  expect(await upload.stage()).toMatchObject({ outcome: 'staged' });
  expect(upload.records.get('one')).toMatchObject({ status: 'staged', sourceError: undefined });
  expect(web.requests.map(({ path, headers }) => [path, headers.range, headers.cookie])).toEqual([
    ['/film?key=1', 'bytes=4-', 'typed'],
    ['/film?key=2', 'bytes=4-', 'typed'],
  ]);
});

it('tries five times when the source may come back', async () => {
  const web = await startWebServer(film);
  web.always = { status: 503 };
  const upload = begin(web, { etag: '"1"', bootedAt: bootedAt() });
  upload.hold('abcd');
  const error = expect.stringContaining('HTTP 503 Service Unavailable: ');
  expect(await upload.stage()).toEqual({ outcome: 'failed', error, resumable: true });
  expect(upload.waits).toEqual([500, 1000, 2000, 4000]);
  expect(upload.status()).toBe('downloading');
});

it.each([
  [['pause'], 'paused', 'paused'],
  [['suspend'], 'suspended', 'downloading'],
  [['pause', 'suspend'], 'paused', 'paused'],
  [['cancel'], 'canceled', undefined],
  [['pause', 'cancel'], 'canceled', undefined],
  [['cancel', 'pause'], 'canceled', undefined],
] as const)('stops in the middle: %j', async (stops, outcome, status) => {
  const web = await startWebServer(film);
  web.next.push({ holdAfter: 3 });
  const upload = begin(web);
  const staging = upload.stage();
  await upload.arrived(3);
  expect(upload.stagings.isActive('one')).toBe(true);
  await Promise.all(stops.map((how) => upload.stagings.stop('one', how)));
  expect(upload.stagings.isActive('one')).toBe(false);
  expect(await staging).toEqual({ outcome });
  expect([upload.status(), existsSync(upload.spool)]).toEqual([status, status !== undefined]);
  if (!status) return;
  expect(await upload.stage()).toMatchObject({ outcome: 'staged' });
  expect(rangesOf(web)).toEqual([undefined, 'bytes=3-']);
});

it('stops at once while it waits for its next attempt', async () => {
  const web = await startWebServer(film);
  web.always = { status: 503 };
  const upload = begin(web);
  const waiting = Promise.withResolvers<void>();
  const sleep = (_: number, signal?: AbortSignal) =>
    new Promise((resolve) => {
      signal!.addEventListener('abort', resolve);
      waiting.resolve();
    });
  const stagings = new UrlStagings({ ...upload.services, sleep });
  const staging = upload.stage(stagings);
  await waiting.promise;
  await stagings.stop('one', 'pause');
  expect(await staging).toEqual({ outcome: 'paused' });
  expect(web.requests).toHaveLength(1);
});

it('fills no disk to its end', async () => {
  const web = await startWebServer({ ...film });
  const upload = begin(web);
  const withFree = (free: number) =>
    new UrlStagings({ ...upload.services, freeBytes: async () => 64 * 1024 * 1024 + free });
  expect(await upload.stage(withFree(9))).toEqual({
    outcome: 'failed',
    error: `Not enough disk space to stage this URL (10 more bytes required). Free some space on the disk with ${dirname(upload.spool)}, then retry the upload: it goes on from where it stopped.`,
    resumable: false,
  });
  expect(upload.status()).toBe('source-error');
  web.file.hasNoLength = true;
  const error = expect.stringContaining('is full');
  expect(await upload.stage(withFree(0))).toMatchObject({ outcome: 'failed', error });
  web.file.hasNoLength = false;
  expect(await upload.stage(withFree(10))).toMatchObject({ outcome: 'staged' });
});

it.skipIf(process.platform === 'win32')('writes through no link', async () => {
  const web = await startWebServer(film);
  const upload = begin(web);
  const target = join(temporaryFolder(), 'letter');
  writeFileSync(target, 'dear');
  mkdirSync(dirname(upload.spool), { recursive: true });
  symlinkSync(target, upload.spool);
  const error = 'URL spool path is not a regular file';
  expect(await upload.stage()).toEqual({ outcome: 'failed', error, resumable: false });
  expect(readFileSync(target, 'utf8')).toBe('dear');
});
