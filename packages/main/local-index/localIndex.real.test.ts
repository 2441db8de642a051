/*
 * Runs the local index against a test S3 server, from the inventory's configuration to the answers
 * the window gets. A test usually sets up the inventory, delivers a report with chosen keys and
 * time, reads it in, and then asks the API what it knows. Failures are provoked by faults on the
 * server, altered report data, a full disk or a second start on the same folder. The variables
 * index and folder are made anew before each test, and a test that restarts the index must assign
 * the new one, since the clean-up disposes of whatever index holds.
 */
import { existsSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import {
  CreateBucketCommand,
  GetObjectCommand,
  type InventoryConfiguration,
  ListObjectsV2Command,
  PutBucketInventoryConfigurationCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deliverInventory, type InventoryEntry } from '../../../test/aws/inventory.ts';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { findLifecycleIndex } from './index.ts';
import { TestLocalIndex } from './testLocalIndex.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'films' } });
const hour = 3_600_000;
const source = { sourceBucket: 'films', inventoryId: 'all' };
/**
 * No format is named here, so an ingest learns it from the manifest alone.
 */
const request = { ...source, destination: { bucket: 'reports', prefix: 'lists' } };
let index: TestLocalIndex;
let folder: string;

beforeEach(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'reports' }));
  folder = temporaryFolder();
  index = new TestLocalIndex(folder, aws.credentials);
});
afterEach(async () => {
  await index[Symbol.asyncDispose]();
});

/** Sets the inventory up, as the window does. */
async function configure(
  format: 'CSV' | 'Parquet' | 'ORC' = 'CSV',
  more: Partial<InventoryConfiguration> = {},
): Promise<void> {
  const put = new PutBucketInventoryConfigurationCommand({
    Bucket: 'films',
    Id: 'all',
    InventoryConfiguration: {
      Id: 'all',
      IsEnabled: true,
      IncludedObjectVersions: 'All',
      Schedule: { Frequency: 'Daily' },
      Destination: {
        S3BucketDestination: { Bucket: 'arn:aws:s3:::reports', Prefix: 'lists', Format: format },
      },
      OptionalFields: ['Size', 'LastModifiedDate', 'StorageClass', 'ETag'],
      ...more,
    },
  });
  await aws.client().send(put);
}

/**
 * The fixed size of 3 bytes and the date of 1970 are what later totals and age limits count on.
 */
const entriesOf = (...keys: string[]): InventoryEntry[] =>
  keys.map((key) => ({ key, size: 3, lastModified: new Date(0), storageClass: 'STANDARD' }));

const deliver = (entries?: readonly InventoryEntry[], more: { time?: Date; files?: number } = {}) =>
  deliverInventory(aws.client(), 'films', 'all', { ...(entries && { entries }), ...more });

/** Reads the newest report in, which is to go well. */
async function ingest(): Promise<void> {
  expect(await tryIngest()).toMatchObject({ status: 'success' });
}

/** Reads the newest report in, and answers how that ended. */
async function tryIngest(more: object = {}) {
  const started = await index.api.inventoryStartIngest({ ...request, ...more });
  expect(started).toMatchObject({ success: true });
  // The start answers with an id at once, so the outcome can be read from the list of runs only
  // after the ingest has ended.
  await ended();
  return index.db.listRuns('films')[0]!;
}

const ended = () =>
  expect.poll(() => index.api.inventoryIsIngestRunning(source)).toMatchObject({ running: false });

async function keysIn(prefix = ''): Promise<string[] | undefined> {
  const page = await index.api.inventoryBrowse({ bucket: 'films', prefix });
  expect(page).toMatchObject({ success: true });
  // Undefined means that the index does not answer for this folder, which differs from an empty
  // list, where it answers and finds nothing.
  return page.success && page.indexed ? page.objects.map(({ key }) => key) : undefined;
}

/**
 * These contain what CSV quoting, URL encoding and splitting into lines or folders could spoil.
 * '%41' must stay as it is and not become 'A', and '%zz' is no valid encoding at all.
 */
const oddKeys = ['a b+c%41.txt', '"x", \'y\'', 'ä/😀', 'tab\tx', 'line\nbreak', '%zz', 'a//b'];

test.each(['CSV', 'Parquet'] as const)('reads a %s report with every kind of key', async (format) => {
  await configure(format);
  for (const Key of oddKeys) {
    await aws.client().send(new PutObjectCommand({ Bucket: 'films', Key, Body: 'abc' }));
  }
  await deliver(undefined, { files: 3 });
  // Seven keys with the three bytes 'abc' each make 21.
  expect(await tryIngest()).toMatchObject({ status: 'success', objectCount: 7, totalBytes: 21 });
  aws.reset();
  // The order is that of the bytes: a space comes before a slash, so 'a b+c%41.txt' stands before
  // 'a/', and 'ä/' comes last. Keys with a slash show up as folders.
  expect(await keysIn()).toEqual(['"x", \'y\'', '%zz', 'a b+c%41.txt', 'a/', 'line\nbreak', 'tab\tx', 'ä/']);
  expect(await keysIn('ä/')).toEqual(['ä/😀']);
  // The empty name between the two slashes is a folder of its own.
  expect(await keysIn('a/')).toEqual(['a//']);
  // The pattern is matched without regard to case, and its plus and percent signs find those in
  // the key.
  expect(await index.api.inventorySearchKeys({ bucket: 'films', pattern: 'B+C%' })).toMatchObject({
    indexed: true,
    status: { fresh: true, updatedAtBasis: 'report' },
    results: [{ key: 'a b+c%41.txt', size: 3, storageClass: 'STANDARD' }],
  });
  // Browsing and searching since the reset sent nothing to S3, so the index alone has answered.
  expect(aws.requests()).toEqual([]);
  expect(readdirSync(join(folder, 'inventory'))).toHaveLength(1);
  // The first 'download' is told before any file is read, the next two after files one and two,
  // and 'insert' after the third. Seven rows are too few for news within a file, which comes after
  // every 5000.
  expect(index.progress.map(({ phase }) => phase)).toEqual(
    'discover manifest download download download insert done'.split(' '),
  );
  expect(index.progress.at(-1)).toMatchObject({ fraction: 1, filesDone: 3, message: 'Indexed 7 objects.' });
});

test('takes the newest report, and changes places with the one before only when it is whole', async () => {
  await configure();
  const time = new Date(Date.now() - 2 * hour);
  await deliver(entriesOf('old'), { time });
  await ingest();
  await deliver(entriesOf('new', 'newer'));
  // Holds back the report's data so that the checks below meet an ingest that is still running.
  const release = aws.fault({ key: /csv/, operation: 'GetObject' }, { delay: 1000 });
  await index.api.inventoryStartIngest(request);
  // The limit is one ingest for each bucket, so another inventory's id does not help.
  expect(await index.api.inventoryStartIngest({ ...request, inventoryId: 'other' })).toMatchObject({
    error: 'alreadyRunning',
  });
  expect(await index.api.inventoryClearBucket({ bucket: 'films' })).toMatchObject({
    error: expect.stringMatching(/^Inventory ingestion is running/),
  });
  // The new report is half-way in, and the older one still answers.
  expect(await keysIn()).toEqual(['old']);
  release();
  await ended();
  expect(await keysIn()).toEqual(['new', 'newer']);
  // Polled, because the replaced report need not be gone at the moment the run ends.
  await expect.poll(() => readdirSync(join(folder, 'inventory'))).toHaveLength(1);
});

/** Puts something else in the place of the report's data. */
async function replaceData(change: (data: Buffer) => Buffer): Promise<void> {
  const client = aws.client();
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: 'reports' }));
  // Listings come in the order of the keys, so this is the last data file in that order. The
  // mishaps below rely on it belonging to the newest report.
  const data = Contents.filter(({ Key = '' }) => Key.includes('/data/')).at(-1)!;
  const { Body } = await client.send(new GetObjectCommand({ Bucket: 'reports', Key: data.Key }));
  const changed = change(Buffer.from(await Body!.transformToByteArray()));
  await client.send(new PutObjectCommand({ Bucket: 'reports', Key: data.Key, Body: changed }));
}

/**
 * For an odd length subarray drops the fraction: 101 bytes leave 50.
 */
const half = (data: Buffer) => data.subarray(0, data.length / 2);

interface Mishap {
  status: 'failed' | 'cancelled';
  error: RegExp | string;
  format?: 'CSV' | 'Parquet';
  /**
   * Runs once the newest report is delivered and before its ingest starts.
   */
  before?(): unknown;
  /**
   * Runs while the download of the report's data is held back.
   */
  meanwhile?(): unknown;
}

test.each<[string, Mishap]>([
  [
    'a stop',
    {
      status: 'cancelled',
      error: 'Ingestion cancelled',
      // The table is built before any beforeEach has run, so index may be read only inside the
      // functions.
      meanwhile: () => index.api.inventoryCancelIngest(source),
    },
  ],
  ['a sign-out', { status: 'cancelled', error: 'Ingestion cancelled', meanwhile: () => index.logOut() }],
  [
    'a download that breaks off again and again',
    {
      status: 'failed',
      error: 'The connection to the server broke off.',
      // This message carries no hint of damage, because only errors from reading a file that has
      // arrived are worded that way.
      before: () => aws.fault({ key: /data/, operation: 'GetObject' }, { cutReplyAfter: 0 }),
    },
  ],
  [
    'a CSV file that was cut',
    {
      status: 'failed',
      error: /csv\.gz cannot be read, so it may be damaged: ./,
      before: () => replaceData(half),
    },
  ],
  [
    'a Parquet file that was cut',
    {
      status: 'failed',
      format: 'Parquet',
      error: /parquet cannot be read, so it may be damaged: ./,
      before: () => replaceData(half),
    },
  ],
  [
    'lines of another form',
    {
      status: 'failed',
      error: 'No line of the report names an object in a form that is known.',
      // The archive is sound, but two cells do not match the number of fields, so both lines are
      // counted as records and neither becomes a row. That combination is what the error stands
      // for.
      before: () => replaceData(() => gzipSync('one,two\nthree,four\n')),
    },
  ],
])('%s leaves the index as it was, and says so', async (_name, mishap) => {
  await configure(mishap.format);
  await deliver(entriesOf('old'), { time: new Date(Date.now() - 2 * hour) });
  await ingest();
  await deliver(entriesOf('new', 'newer'));
  await mishap.before?.();
  const arrived = Promise.withResolvers<void>();
  // Without this hold the small report could be read in before the stop or the sign-out arrives.
  if (mishap.meanwhile) aws.fault({ key: /data/, operation: 'GetObject' }, { delay: arrived.promise });
  await index.api.inventoryStartIngest(request);
  if (mishap.meanwhile) {
    // The earlier ingest ended with 'done', so 'download' as the last phase belongs to the new
    // one.
    await expect.poll(() => index.progress.at(-1)?.phase).toBe('download');
    await mishap.meanwhile();
    arrived.resolve();
  }
  await ended();
  const [run] = index.db.listRuns('films');
  const { status, error } = mishap;
  expect(run).toMatchObject({
    status,
    error: typeof error === 'string' ? error : expect.stringMatching(error),
  });
  // A cancelled run ends in the phase 'done' and carries its message as an error, so the phase
  // alone does not tell success from a stop.
  expect(index.progress.at(-1)).toMatchObject({
    phase: status === 'failed' ? 'error' : 'done',
    error: run!.error,
  });
  expect(await keysIn()).toEqual(['old']);
  // The unfinished report is removed only after its thread has ended, and the run does not wait
  // for that, hence the poll.
  await expect.poll(() => readdirSync(join(folder, 'inventory'))).toHaveLength(1);
});

test.runIf(canMakeExt4Drives)('a full disk leaves the index as it was, and says so', async () => {
  using drive = new Ext4Drive(folder);
  // Declared after the drive, so it is disposed of before the drive is.
  await using own = new TestLocalIndex(drive.path, aws.credentials);
  const lastPhase = () => own.progress.at(-1)?.phase;
  await configure();
  await deliver(entriesOf('old'), { time: new Date(Date.now() - 2 * hour) });
  await own.api.inventoryStartIngest(request);
  await expect.poll(lastPhase).toBe('done');
  await deliver(entriesOf('new'));
  // The index of the first report is in place by now, so the lack of space hits the second ingest.
  const makeRoom = drive.fill();
  await own.api.inventoryStartIngest(request);
  await expect.poll(lastPhase).toBe('error');
  expect(own.progress.at(-1)?.error).toMatch(/^The disk .*is full\. Free some space/);
  // Reading still works on the full disk, and the failed ingest has not touched the older index.
  expect(await own.api.inventoryBrowse({ bucket: 'films' })).toMatchObject({ objects: [{ key: 'old' }] });
  makeRoom();
  // The same request goes through once there is room, so the failure has left nothing behind that
  // blocks a new run.
  await own.api.inventoryStartIngest(request);
  await expect.poll(lastPhase).toBe('done');
  expect(await own.api.inventoryBrowse({ bucket: 'films' })).toMatchObject({ objects: [{ key: 'new' }] });
});

test('says what it cannot read before it changes anything', async () => {
  await configure();
  // The inventory is configured, but no report has been delivered yet.
  expect(await tryIngest()).toMatchObject({ error: expect.stringMatching(/^No manifest found\. Has the/) });
  // A format named in the request is refused before S3 is asked for anything.
  const asked = { ...request.destination, format: 'ORC' };
  expect(await tryIngest({ destination: asked })).toMatchObject({
    error: expect.stringMatching(/^ORC inventory/),
  });
  await configure('ORC');
  await deliver(entriesOf('a'));
  // Here the request names no format, so the refusal comes after the manifest was read, and the
  // run keeps the manifest's key.
  expect(await tryIngest()).toMatchObject({
    error: expect.stringMatching(/^Manifest reports format=ORC\./),
    manifestKey: expect.stringMatching(/^lists\/films\/all\/[\dT-]+Z\/manifest\.json$/),
  });
  // Incomplete requests are turned down at the API and do not become runs.
  expect(await index.api.inventoryStartIngest({ ...request, inventoryId: '' })).toMatchObject({
    error: 'sourceBucket, inventoryId, and destination.bucket are required',
  });
});

test('answers only for what the report lists and tells, and while nothing has changed', async () => {
  // The index covers a part of the bucket, and its rows have a size but no date.
  await configure('CSV', { Filter: { Prefix: 'a/' }, OptionalFields: ['Size'] });
  await deliver(entriesOf('a/b', 'c'));
  await ingest();
  const search = (prefix?: string) =>
    index.api.inventorySearchKeys({ bucket: 'films', pattern: 'b', ...(prefix && { prefix }) });
  // A search of the whole bucket goes beyond 'a/', so the index declines, though it does hold a
  // match. The same search within 'a/' is answered.
  expect(await search()).toMatchObject({ success: true, indexed: false, status: { prefix: 'a/' } });
  expect(await search('a/')).toMatchObject({ indexed: true, results: [{ key: 'a/b' }] });
  // Without their dates, files would look like none that a folder shows.
  expect(await keysIn('a/')).toBeUndefined();

  await configure('CSV', { Filter: { Prefix: 'a/' } });
  // A time one minute ahead makes this the newest report, whatever the time of the one before.
  await deliver(entriesOf('a/b', 'c'), { time: new Date(Date.now() + 60_000) });
  await ingest();
  expect(await keysIn('a/')).toEqual(['a/b']);
  // With dates the folder 'a/' can be shown, but the root still lies outside the prefix.
  expect(await keysIn()).toBeUndefined();

  const { provider } = findLifecycleIndex(index.db, 'films')!;
  const query = { bucket: 'films', exceptStorageClasses: [], olderThanDays: 1 };
  const counted = { ...query, prefix: 'a/', versions: 'current' } as const;
  // findGap gives the reason why the index cannot answer a query, or undefined when it can.
  expect(provider.findGap({ ...counted, prefix: '' })).toMatch(
    /lists only objects whose keys begin with "a\/"/,
  );
  expect(provider.findGap(counted)).toBeUndefined();
  // The one object counted is 'a/b' with its 3 bytes, and its date of 1970 is well past the limit
  // of one day.
  expect(await provider.aggregate(counted)).toMatchObject({ objectCount: 1, bytes: 3 });
  await configure('CSV', { IncludedObjectVersions: 'Current' });
  await deliver(entriesOf('a'), { time: new Date(Date.now() + 2 * 60_000) });
  await ingest();
  const old = { ...counted, versions: 'noncurrent' } as const;
  // Looked up anew, because the ingest has put another index in place. This one lacks noncurrent
  // versions and has to say so, since a count of zero would mislead.
  expect(findLifecycleIndex(index.db, 'films')!.provider.findGap(old)).toMatch(/current versions only/);

  await index.api.inventoryClearBucket({ bucket: 'films' });
  expect(await index.api.inventoryIndexStatus({ bucket: 'films' })).toMatchObject({
    status: { indexed: false, fresh: false },
  });
  // Clearing takes the index away but leaves the history of runs.
  expect(index.db.getLatestSuccessfulRun('films')).toBeDefined();
});

test('after a change by this program folders come from S3, also after a restart, until a newer report', async () => {
  await configure();
  await deliver(entriesOf('a'), { time: new Date(Date.now() - 2 * hour) });
  await ingest();
  expect(await keysIn()).toEqual(['a']);
  // The report is 2 hours old and the change 1.5 hours, so the report cannot know of it.
  index.db.noteChange('films', Date.now() - 1.5 * hour);
  expect(await keysIn()).toBeUndefined();
  await index[Symbol.asyncDispose]();
  // The new instance has only the folder in common with the old one, so the change must have been
  // kept there.
  index = new TestLocalIndex(folder, aws.credentials);
  expect(await keysIn()).toBeUndefined();
  // The change was long before this report is read in, but after it was made.
  await deliver(entriesOf('a', 'b'), { time: new Date(Date.now() - 1.75 * hour) });
  await ingest();
  // What counts is when the report was made, 1.75 hours ago and so before the change, not when it
  // was read in.
  expect(await keysIn()).toBeUndefined();
  await deliver(entriesOf('a', 'b', 'c'));
  await ingest();
  expect(await keysIn()).toEqual(['a', 'b', 'c']);
});

test('an old index answers only who wants it, is told of, and on another server there is none', async () => {
  await configure();
  const time = new Date(Date.now() - 25 * hour);
  await deliver(entriesOf('a'), { time });
  await ingest();
  // At 25 hours the report is too old to be used unasked, while the one of 2 hours ago in the test
  // before was refused only after a change.
  expect(await keysIn()).toBeUndefined();
  const question = { bucket: 'films', pattern: 'a' };
  expect(await index.api.inventorySearchKeys(question)).toMatchObject({
    indexed: false,
    status: { fresh: false },
  });
  const allowed = { ...question, allowStale: true };
  // The caller accepts old data explicitly, and gets it.
  expect(await index.api.inventorySearchKeys(allowed)).toMatchObject({ indexed: true, totalMatched: 1 });
  expect(await index.api.inventoryGetStaleBuckets()).toMatchObject({
    stale: [{ bucket: 'films', objectCount: 1, ageMs: expect.any(Number) }],
  });
  // The credentials stay the same and the server differs. An index belongs to the server it was
  // read from, so even allowStale finds none here.
  index.signIn(aws.credentials, aws.endpoint);
  expect(await index.api.inventorySearchKeys(allowed)).toMatchObject({ success: true, indexed: false });
  expect(await index.api.inventorySearchKeys({ ...allowed, bucket: 'a b' })).toMatchObject({
    error: 'bucket is invalid',
  });
  expect(await index.api.inventoryStartIngest(request)).toMatchObject({ success: false });
});

test('a run that was killed has failed, and a damaged index is none', async () => {
  await configure();
  await deliver(entriesOf('a'));
  await ingest();
  const { runId } = { runId: index.db.getLatestSuccessfulRun('films')!.id };
  // Started past the API and never finished, this run looks like one whose process died in the
  // middle.
  index.db.startRun({ id: 'killed', bucket: 'films', inventoryId: 'all' });
  const { reportPath } = index.db.placeOf('killed');
  writeFileSync(reportPath, 'half');
  await index[Symbol.asyncDispose]();
  index = new TestLocalIndex(folder, aws.credentials);
  // Opening the database again closes the abandoned run, since no process is left that could
  // finish it.
  expect(index.db.listRuns('films')[0]).toMatchObject({
    status: 'failed',
    error: 'Process exited before completion',
    completedAt: expect.any(Number),
  });
  // The killed run was newer, but the last whole report goes on answering.
  expect(await keysIn()).toEqual(['a']);
  await expect.poll(() => existsSync(reportPath)).toBe(false);

  // Closed before the file is overwritten, so that the next question has to open it afresh.
  await index.db.close();
  writeFileSync(index.db.placeOf(runId).reportPath, 'damaged');
  expect(await index.api.inventoryBrowse({ bucket: 'films' })).toMatchObject({
    error: expect.stringMatching(/^The local index of films was damaged, and has been removed\./),
  });
  // The damage is reported once, and after that the bucket simply counts as having no index.
  expect(await keysIn()).toBeUndefined();
});

test('a reset stops what is being read, and forgets all but the changes', async () => {
  await configure();
  await deliver(entriesOf('a'), { time: new Date(Date.now() - hour) });
  await ingest();
  index.db.noteChange('films');
  const held = Promise.withResolvers<void>();
  aws.fault({ key: /data/, operation: 'GetObject' }, { delay: held.promise });
  await index.api.inventoryStartIngest(request);
  await expect.poll(() => index.progress.at(-1)?.phase).toBe('download');
  // The download is still held at this point, so the reset must not wait for S3 to reply.
  expect(await index.api.inventoryResetIndex()).toEqual({ success: true });
  held.resolve();
  expect(await index.api.inventoryIsIngestRunning(source)).toMatchObject({ running: false });
  expect(await index.api.inventoryListRuns({ bucket: 'films' })).toEqual({ success: true, runs: [] });
  expect(await index.api.inventoryListIndexedBuckets()).toEqual({ success: true, buckets: [] });
  // Changes have to outlast a reset, or a report made before them could later pass for current.
  expect(index.db.isChangedSince('films', Date.now() - hour)).toBe(true);
});
