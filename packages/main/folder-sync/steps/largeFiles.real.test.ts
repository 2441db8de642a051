/*
 * Sends a file in three parts to a test server and checks what stays at the server and in the
 * program's store when the upload is stopped, killed, refused or cut off. A Program is one start
 * over a data folder, and killed() copies that folder, so that a second Program goes on with the
 * records of the first. Many tests leave an upload half done with killInUpload, change the file,
 * the profile, the session or the server, and then compare left() with openUploads(). Folder and
 * session are new for each test and shared by its programs.
 */
import { createHash, randomBytes } from 'node:crypto';
import { cpSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  AbortMultipartUploadCommand,
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  PutObjectCommand,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { lastingClient } from '../../connections/index.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import { endThreads } from '../../testing/testThreads.ts';
import { testTransfers } from '../../testing/testTransfers.ts';
import { MultipartStoppedError, TransferJournal } from '../../transfers/index.ts';
import { activeProfile, createWorkbench } from '../../workbench/index.ts';
import { InterruptedUploads } from '../push/interruptedUploads.ts';
import type { FolderSyncServices } from '../services.ts';
import { openSyncStore, type SyncStore } from '../store/syncStore.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { testProfile } from '../testProfile.ts';
import type { LargeUpload } from './largeUpload.ts';
import type { UploadScope } from './sendOnce.ts';
import { uploadInParts } from './uploadInParts.ts';

const Bucket = 'films';
/**
 * The folder has a literal "%2F" and a space in its name, so a key that is encoded or decoded once
 * too often misses the object.
 */
const relPath = 'a%2F b/film.mp4';
const Key = `archive/${relPath}`;
const mebibyte = 1024 * 1024;
/**
 * Cut into parts of 10 MiB, this makes three: 10 MiB, 10 MiB and 1000 bytes. The tests count on
 * the part numbers 1 to 3.
 */
const content = randomBytes(20 * mebibyte + 1000);
const md5 = createHash('md5').update(content).digest('hex');
const renewed = { accessKeyId: 'ASIARENEWED', secretAccessKey: 'secret' };
const other = { accessKeyId: 'AKIAOTHER', secretAccessKey: 'secret' };
const aws = await startAwsForTests({ bucket: { Bucket }, accessKeys: [renewed, other] });

let folder: string;
let session: TestSession;
/**
 * In bytes a second, with zero for no limit. Tests change it while an upload is running.
 */
let bandwidthLimit: number;

beforeEach(() => {
  folder = temporaryFolder();
  mkdirSync(join(folder, 'a%2F b'));
  writeFileSync(join(folder, relPath), content);
  session = new TestSession(aws.credentials);
  bandwidthLimit = 0;
});
afterEach(async () => {
  session[Symbol.dispose]();
  await endThreads();
});

/** The program from one start to its end. The next one with the same data goes on with what it has left. */
class Program {
  readonly store: SyncStore;
  readonly scope: UploadScope;
  /**
   * The reason given to abort decides what becomes of the parts: 'pause' keeps them at the server,
   * 'cancel' has them thrown away.
   */
  readonly stop = new AbortController();
  /** What the user was told: why an upload waits, and what has failed for good. */
  readonly told: (string | undefined)[] = [];
  readonly interrupted: InterruptedUploads;
  readonly progress: number[] = [];

  readonly data: string;

  constructor(data = temporaryFolder()) {
    this.data = data;
    this.store = openSyncStore({ userDataFolder: data, onError: (message) => this.told.push(message) });
    // Registered by each instance, so the stores of programs that killed() makes are closed as
    // well.
    onTestFinished(() => this.store.close());
    const shell = {
      ...storesIn(data),
      userDataFolder: data,
      secureStorage: new TestKeyring(),
      dialogs: {} as never,
    };
    const base = {
      ...session,
      identity: {
        currentOwner: session.identity.currentOwner,
        accountIdentifiers: () => [session.identity.currentOwner()?.identity ?? ''],
      },
      shell,
      getMainWindow: () => null,
      transferJournal: Object.assign(new TransferJournal(shell), {
        // Reads the variable at each call instead of copying it, so that a limit changed in
        // mid-upload can be noticed.
        effectiveBandwidthLimit: () => bandwidthLimit,
      }),
      workbench: createWorkbench(shell, () => 'work'),
    } as unknown as Parameters<typeof testTransfers>[0];
    const transfers = testTransfers(base, aws.credentials);
    const services = { ...base, transfers } as unknown as FolderSyncServices;
    const profile = testProfile(folder, {
      id: 'archive',
      bucketName: Bucket,
      s3Prefix: 'archive',
      autoSync: false,
      accountIdentifier: aws.credentials.accessKeyId,
    });
    // The record has to exist: drainPendingAborts throws away the uploads of a profile that has
    // none.
    this.store.profiles.saveProfile(profile);
    // Called without a reason once the waiting is over, which puts undefined into told.
    const onWaiting = (reason?: string) => void this.told.push(reason);
    // The owner is taken from the session here, so a test has to sign in before it makes its
    // Program.
    this.scope = {
      services,
      store: this.store,
      profile,
      owner: session.identity.currentOwner()!,
      client: lastingClient(session, { signal: this.stop.signal, onWaiting }),
      oddKeys: new Map(),
    };
    const events = { error: (_: string, message: string) => void this.told.push(message) };
    this.interrupted = new InterruptedUploads(services, this.store, events);
  }

  /**
   * A given field replaces the default as a whole: a condition of {} drops IfNoneMatch, which lets
   * the object be written only where there is none yet.
   */
  upload(upload: Partial<LargeUpload> = {}, scope: Partial<UploadScope> = {}) {
    const large: LargeUpload = {
      upload: { relPath, absolutePath: join(folder, relPath), size: content.length, md5 },
      condition: { IfNoneMatch: '*' },
      contentType: 'video/mp4',
      metadata: { 'content-md5': md5, 'device-id': 'ada' },
      preserve: { cacheControl: 'no-cache', metadata: { topic: 'sea' } },
      ...upload,
    };
    const onProgress = (bytes: number) => void this.progress.push(bytes);
    return uploadInParts({ ...this.scope, ...scope }, large, { signal: this.stop.signal, onProgress });
  }

  /** How many uploads the program would go on with, and how many it still has to throw away. */
  left() {
    const { pendingUploads, pendingAborts } = this.store;
    // The order matters to the tests: [1, 0] is an upload to go on with, [0, 1] one whose abort
    // has failed and is to be tried again.
    return [pendingUploads.getPendingUploads().length, pendingAborts.listAllPendingAborts().length];
  }

  /** The next start after the program was killed at this moment. */
  killed(): Program {
    const data = temporaryFolder();
    // Copied while the old program still runs. What that one records later does not reach the
    // copy, just as after a real kill.
    cpSync(this.data, data, { recursive: true });
    return new Program(data);
  }
}

/**
 * Counts only parts that the server has confirmed, and only those since the last aws.reset().
 */
const sentParts = () =>
  aws.requests({ operation: 'UploadPart', status: 200 }).map(({ query }) => Number(query.partNumber));

/** Kills the program once some parts have arrived. Answers the next start, and how many parts are missing. */
async function killInUpload(): Promise<[Program, missing: number[]]> {
  const program = new Program();
  // Lets one part through and holds up the later ones with a promise that never settles.
  const release = aws.fault('UploadPart', { after: 1, delay: new Promise(() => {}) });
  // The abort below makes this upload reject. Without the catch that would be an unhandled
  // rejection.
  const ended = program.upload().catch(() => {});
  await expect.poll(sentParts).toHaveLength(1);
  // Has to come before the abort, or the copy would hold what the old program records while it
  // stops.
  const next = program.killed();
  program.stop.abort(new MultipartStoppedError('pause'));
  await ended;
  release();
  // Read after the old upload has ended, so that a part that arrived late does not count as
  // missing. If only part 1 arrived, the answer is [2, 3].
  const arrived = sentParts();
  // From here on the recorded requests are those of the next program alone.
  aws.reset();
  return [next, [1, 2, 3].filter((number) => !arrived.includes(number))];
}

async function openUploads() {
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  return Uploads.length;
}

/**
 * Where there is no object, head is undefined and isWhole is false, so a test can check for
 * absence without catching an error.
 */
async function stored() {
  const object = await aws
    .client()
    .send(new GetObjectCommand({ Bucket, Key }))
    .catch(() => undefined);
  const bytes = await object?.Body?.transformToByteArray();
  return { head: object, isWhole: !!bytes && content.equals(bytes) };
}

test.each([
  ['AWS', undefined],
  ['a compatible server', aws.endpoint],
])('%s gets only the missing parts after the program was killed', async (_, endpoint) => {
  session.signIn(aws.credentials, endpoint);
  const [program, missing] = await killInUpload();
  aws.throttle(10 * mebibyte);
  const eTag = await program.upload();
  expect(sentParts().toSorted()).toEqual(missing);
  // No upload was begun anew, so the parts just sent belong to the one that the killed program had
  // opened.
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  const { head, isWhole } = await stored();
  expect(isWhole).toBe(true);
  expect(head).toMatchObject({ ETag: eTag, ContentType: 'video/mp4', CacheControl: 'no-cache' });
  expect(head?.Metadata).toMatchObject({ 'content-md5': md5, 'device-id': 'ada', topic: 'sea' });
  // There are only three parts, so more than three values mean that progress also moves while a
  // part is on its way.
  expect(new Set(program.progress).size).toBeGreaterThan(3);
  // Ends at the full size although only the missing parts were sent: those that arrived before the
  // kill are counted in.
  expect(program.progress.at(-1)).toBe(content.length);
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

test('an upload that was completed before the program ended is not made again', async () => {
  const program = new Program();
  let next: Program | undefined;
  const meanwhile = () => {
    next = program.killed();
  };
  // The server completes the upload but its answer is lost. The copy made meanwhile still lists
  // the upload as pending.
  aws.fault('CompleteMultipartUpload', { meanwhile, cutReplyAfter: 0 });
  const eTag = await program.upload();
  aws.reset();
  expect(await next!.upload()).toBe(eTag);
  // The next program finds no parts to go on with, looks at the object instead and takes it for
  // its own. It sends no content.
  expect(aws.requests().map(({ operation }) => operation)).toEqual(['ListParts', 'HeadObject']);
  expect(next!.left()).toEqual([0, 0]);
});

test('an upload that the server has begun without an answer does not stay there', async () => {
  aws.fault('CreateMultipartUpload', { times: 1, cutReplyAfter: 0 });
  // The first answer is lost and the second attempt hangs, so two uploads are open at the server
  // and the program knows the ID of neither.
  aws.fault('CreateMultipartUpload', { times: 1, cutReplyAfter: 0, freeze: true });
  const program = new Program();
  const ended = program.upload().catch(() => {});
  await expect.poll(openUploads).toBe(2);
  // One record stands for both attempts. It is there before any answer has come, which is what
  // lets the next start clear them away.
  await expect.poll(() => program.left()).toEqual([1, 0]);
  const next = program.killed();
  program.stop.abort(new MultipartStoppedError('pause'));
  await ended;
  await next.upload();
  expect([next.left(), await openUploads()]).toEqual([[0, 0], 0]);

  aws.fault('CreateMultipartUpload', { times: 1, cutReplyAfter: 0 });
  // The object exists by now, so the default IfNoneMatch would refuse this upload.
  await next.upload({ condition: {} });
  expect([next.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

const isStopped = (mode: 'pause' | 'cancel') => ({ name: 'MultipartStoppedError', mode });
const byOther = () => aws.client().send(new PutObjectCommand({ Bucket, Key, Body: 'By another device' }));

// Each row names the request during which something happens, what happens, the error that the
// upload ends with, and how many uploads are kept.
test.each<[string, string, (program: Program) => unknown, object, kept: number]>([
  [
    'was paused',
    'UploadPart',
    ({ stop }) => stop.abort(new MultipartStoppedError('pause')),
    isStopped('pause'),
    1,
  ],
  [
    'was cancelled',
    'UploadPart',
    ({ stop }) => stop.abort(new MultipartStoppedError('cancel')),
    isStopped('cancel'),
    0,
  ],
  [
    'has changed',
    'UploadPart',
    () => writeFileSync(join(folder, relPath), 'new'),
    { name: 'MultipartSourceChangedError' },
    0,
  ],
  ['was written elsewhere', 'CompleteMultipartUpload', byOther, { code: 'PreconditionFailed' }, 0],
])('of a file that %s meanwhile, only what can be gone on with stays at the server', async (...each) => {
  const [, operation, act, error, kept] = each;
  const program = new Program();
  // Acts on the third part, after two have gone through, or on the first completion.
  aws.fault(operation, { after: operation === 'UploadPart' ? 2 : 0, meanwhile: () => act(program) });
  await expect(program.upload()).rejects.toMatchObject(error);
  // The same number is expected in the store and at the server: a record without its upload, or an
  // upload without its record, would fail here.
  expect([program.left(), await openUploads()]).toEqual([[kept, 0], kept]);
});

test('a completion that is sent again replaces nothing that came meanwhile, also where conditions are overlooked', async () => {
  session.signIn(aws.credentials, aws.endpoint);
  const program = new Program();
  aws.fault('CompleteMultipartUpload', { times: 1, cutRequestAfter: 0, meanwhile: byOther });
  // The second completion reaches a server that ignores conditions. The refusal expected below
  // therefore has to come from the program's own look at the object before it sends again.
  aws.fault('CompleteMultipartUpload', { ignoreConditions: true });
  await expect(program.upload()).rejects.toMatchObject({ code: 'PreconditionFailed' });
  expect((await stored()).head).toMatchObject({ ContentLength: 'By another device'.length });
});

test.each<[string, Partial<LargeUpload>, Partial<FolderSyncProfile>]>([
  ['the object that it replaces has changed', { condition: {} }, {}],
  ['its profile leads elsewhere, also to another Region', {}, { bucketName: 'new-films' }],
])('an upload begins anew when %s', async (_, upload, changes) => {
  const [program] = await killInUpload();
  await aws.client().send(
    new CreateBucketCommand({
      Bucket: 'new-films',
      CreateBucketConfiguration: { LocationConstraint: 'eu-west-1' },
    }),
  );
  await program.upload(upload, { profile: { ...program.scope.profile, ...changes } });
  // All three parts are sent again, as none of the earlier ones may be used for another condition
  // or bucket.
  expect(sentParts()).toHaveLength(3);
  // openUploads looks into the first bucket, so this also shows that the old upload was thrown
  // away there after the profile had moved.
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

test('an upload begins anew after the server has spoilt a part', async () => {
  const [program, [missing]] = await killInUpload();
  const { uploadId: UploadId } = program.store.pendingUploads.getPendingUploads()[0]!;
  const part = { Bucket, Key, UploadId, PartNumber: missing, Body: 'part' };
  // Puts four bytes under the number of a missing part, where 10 MiB or the last 1000 bytes
  // belong.
  await aws.client().send(new UploadPartCommand(part));
  // The first attempt fails on the wrong size and gives the old upload up, so that the second can
  // begin with a new one.
  await expect(program.upload()).rejects.toThrow('has an unexpected size');
  await program.upload();
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

test('waits for the network and for renewed keys, and sends no part twice', async () => {
  const program = new Program();
  const expired = { accessKeyId: aws.credentials.accessKeyId };
  let connect = async () => {};
  aws.fault(
    { ...expired, operation: 'UploadPart' },
    {
      after: 1,
      times: 1,
      meanwhile: async () => {
        connect = await aws.disconnect();
      },
    },
  );
  const sending = program.upload();
  const forNetwork = 'Waiting for the network…';
  const forSignIn = 'Waiting for you to sign in again…';
  await expect.poll(() => program.told).toEqual([forNetwork]);
  // Matches the old access key only, so requests signed with the renewed keys get through.
  aws.fault(expired, { status: 400, code: 'ExpiredToken' });
  await connect();
  await expect.poll(() => program.told.at(-1)).toBe(forSignIn);
  session.renew(renewed);
  const editIdentity = aws.credentials.accessKeyId;
  session.work.updateCredentials({ credentials: renewed, authMode: 'accessKey', editIdentity });
  await sending;
  expect((await stored()).isWhole).toBe(true);
  // The set drops duplicates, so equal sizes mean that no part number was confirmed twice.
  expect(new Set(sentParts()).size).toBe(sentParts().length);
  expect(program.told).toEqual([forNetwork, forSignIn, undefined]);
});

test('keeps to the limit of the file, however many parts it has', async () => {
  bandwidthLimit = 20 * mebibyte;
  const began = performance.now();
  await new Program().upload();
  // 20 MiB at 20 MiB a second take about one second. If each part had the limit to itself, parts
  // sent side by side would need about half of that.
  expect(performance.now() - began).toBeGreaterThan(950);
});

test('a limit that is lifted holds up no part that is sent later', async () => {
  bandwidthLimit = 5 * mebibyte;
  const program = new Program();
  const upload = program.upload();
  await expect.poll(() => program.progress.length).toBeGreaterThan(0);
  bandwidthLimit = 0;
  await upload;
  const times = aws.requests('UploadPart').map(({ startedAt, endedAt }) => endedAt! - startedAt);
  // The first part has 10 MiB, about two seconds at 5 MiB a second. It keeps most of that pace
  // although the limit is lifted early; the next part must not.
  expect(times[0]).toBeGreaterThan(1500);
  expect(times[1]).toBeLessThan(times[0]!);
});

const recover = ({ interrupted, scope, stop }: Program) => interrupted.recover(scope.profile, stop.signal);

test('an upload goes on without a run, also of a profile that was switched off, and the next run knows of it', async () => {
  const [program, missing] = await killInUpload();
  program.scope.profile.enabled = false;
  await recover(program);
  expect(sentParts().toSorted()).toEqual(missing);
  const { head, isWhole } = await stored();
  expect(isWhole).toBe(true);
  expect(head?.Metadata).toMatchObject({ 'content-md5': md5, topic: 'sea' });
  const known = { size: content.length, md5, eTag: head?.ETag };
  // The next run compares files with this cache. Without the entry it would not know that the file
  // is already in step.
  expect(program.store.hashCaches.getHashCache('archive').get(relPath)).toMatchObject(known);
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

// The last value is how many uploads are kept for later. Removing the file alone gives up its
// upload, but removing its whole folder looks like a drive that is not mounted, and the upload
// waits. The changed file has the same length, so its size does not give it away.
test.each<[string, (program: Program) => unknown, kept: number]>([
  ['the file is gone', () => rmSync(join(folder, relPath)), 0],
  ['the file has changed', () => writeFileSync(join(folder, relPath), randomBytes(content.length)), 0],
  ['the profile excludes the file', ({ scope }) => scope.profile.excludePatterns.push('*.mp4'), 0],
  ['the profile has another prefix', ({ scope }) => Object.assign(scope.profile, { s3Prefix: 'new' }), 0],
  ['another device has written the object', byOther, 0],
  [
    'the server has thrown the parts away',
    async () => {
      const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
      const { UploadId } = Uploads[0]!;
      // Aborts behind the program's back: its record stays and names an upload that is gone.
      await aws.client().send(new AbortMultipartUploadCommand({ Bucket, Key, UploadId }));
    },
    0,
  ],
  ['the drive is not mounted', () => rmSync(join(folder, 'a%2F b'), { recursive: true }), 1],
  [
    'the drive of a profile is not mounted that was switched off',
    ({ scope }) => {
      rmSync(join(folder, 'a%2F b'), { recursive: true });
      // For a profile that is switched off, a missing drive is not waited for.
      scope.profile.enabled = false;
    },
    0,
  ],
  [
    'its first run was not confirmed',
    ({ scope }) => Object.assign(scope.profile, { firstRunConfirmed: false }),
    1,
  ],
  ['somebody else has signed in', () => session.signIn(other, aws.endpoint), 1],
  ['the server is busy', () => aws.fault('CompleteMultipartUpload', { status: 400, code: 'Busy' }), 1],
])('without a run nothing is made when %s', async (_, change, kept) => {
  const [program] = await killInUpload();
  await change(program);
  await recover(program);
  expect([program.left(), await openUploads()]).toEqual([[kept, 0], kept]);
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  // Also holds where another device has written the object, since its content differs from the
  // file's.
  await expect(stored()).resolves.toMatchObject({ isWhole: false });
});

/** The program with an upload that the server does not throw away. */
async function withPendingAbort(fault: Parameters<typeof aws.fault>[1]): Promise<Program> {
  const [program] = await killInUpload();
  // The caller's fault is spread last, so it can replace the single failure with many.
  aws.fault('AbortMultipartUpload', { times: 1, ...fault });
  await program.interrupted.abandon('archive');
  // After the failed abort the record has moved from the pending uploads to the pending aborts,
  // and the parts are still at the server.
  expect([program.left(), await openUploads()]).toEqual([[0, 1], 1]);
  return program;
}

/** Makes the abort due that waits. */
function passTime({ store }: Program): void {
  for (const record of store.pendingAborts.listAllPendingAborts()) {
    // Adding a record again replaces it, so the number of pending aborts stays the same.
    store.pendingAborts.addPendingAbort({ ...record, nextAttemptAt: 0 });
  }
}

test.each([
  ['may not', { status: 403, code: 'AccessDenied' }, 'Abort blocked by permissions or credentials'],
  [
    'does not find the bucket',
    { status: 404, code: 'NoSuchBucket' },
    'Abort blocked by permissions or credentials',
  ],
  ['fails', { status: 400, code: 'Busy' }, 'Transient abort failure'],
])('parts stay to be thrown away when the server %s, until they are', async (_, fault, lastError) => {
  const program = await withPendingAbort(fault);
  const { pendingAborts } = program.store;
  const [record] = pendingAborts.listAllPendingAborts();
  expect(record).toMatchObject({ attempts: 1, lastError, endpoint: 'aws' });
  expect(record!.nextAttemptAt - record!.createdAt).toBeGreaterThanOrEqual(60_000);
  await program.interrupted.drainPendingAborts();
  // The one request is that of abandon. The drain has sent none, because the record is not due for
  // at least a minute.
  expect(aws.requests('AbortMultipartUpload')).toHaveLength(1);
  passTime(program);
  await program.interrupted.drainPendingAborts();
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

test('nobody but their owner is asked to throw parts away, and only at their server', async () => {
  const program = await withPendingAbort({ status: 400, code: 'Busy' });
  passTime(program);
  aws.reset();
  // First another user at the default server, then the owner at another endpoint. Neither may lead
  // to a request.
  for (const [keys, endpoint] of [[other], [aws.credentials, aws.endpoint]] as const) {
    session.signIn(keys, endpoint);
    await program.interrupted.drainPendingAborts();
  }
  session.signOut();
  await program.interrupted.drainPendingAborts();
  expect([aws.requests(), program.left()]).toEqual([[], [0, 1]]);
  session.signIn(aws.credentials);
  await program.interrupted.drainPendingAborts();
  expect(program.left()).toEqual([0, 0]);
});

test('the user hears of parts that cannot be thrown away, but rarely', async () => {
  const program = await withPendingAbort({ status: 403, code: 'AccessDenied', times: 100 });
  // Starts at 2 because abandon has made the first attempt. The 26th shows that the message does
  // not come again right after the 25th.
  for (let attempts = 2; attempts <= 26; attempts++) {
    passTime(program);
    await program.interrupted.drainPendingAborts();
  }
  const told = (attempts: number) =>
    `Multipart cleanup for "${Key}" is still pending after ${attempts} attempts. Tracking is retained and retries will continue.`;
  expect(program.told).toEqual([told(10), told(25)]);
});

test('a run throws away what it was not to send', async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.updateProfile('photos', { lastSyncAt: new Date().toISOString() });
  const address = { Bucket: 'photos', Key: 'copy/gone.mp4' };
  const { UploadId = '' } = await aws.client().send(new CreateMultipartUploadCommand(address));
  // Records the upload as a run would have left it, for a file that the run is not going to send.
  await sync.store.pendingUploads.addPendingUpload({
    ...{ profileId: 'photos', relPath: 'gone.mp4', uploadId: UploadId, bucket: 'photos' },
    ...{ s3Key: address.Key, region: 'us-east-1', totalBytes: 1, createdAt: new Date().toISOString() },
  });
  const half = { bucket: 'photos', key: address.Key, uploadId: UploadId };
  expect(await sync.work.listHalfUploads()).toEqual([{ ...half, by: 'folderSync' }]);
  expect(await sync.sync()).toMatchObject({ lastSyncStatus: 'success' });
  expect(await sync.work.listHalfUploads()).toEqual([]);
  expect(aws.requests('AbortMultipartUpload').map(({ query }) => query.uploadId)).toEqual([UploadId]);
  expect(sync.store.pendingUploads.getPendingUploads()).toEqual([]);
});

test('what a deleted profile has left is thrown away', async () => {
  const [program] = await killInUpload();
  // The record goes first: abandon gets by with the ID and what the store holds about the uploads.
  program.store.profiles.deleteProfile('archive');
  await program.interrupted.abandon('archive');
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});

test('what a profile has left whose record is gone is thrown away, but only by its owner', async () => {
  const [program] = await killInUpload();
  program.store.profiles.deleteProfile('archive');
  const { workbench } = program.scope.services;
  const setReadOnly = (isReadOnly: boolean) =>
    workbench.profiles.setReadOnly(activeProfile(workbench), isReadOnly);
  session.signIn(other);
  await program.interrupted.drainPendingAborts();
  session.signIn(aws.credentials);
  setReadOnly(true);
  await program.interrupted.drainPendingAborts();
  // Neither another user nor a read-only profile sends a request, and the record stays a pending
  // upload instead of becoming a failed abort.
  expect([aws.requests(), program.left()]).toEqual([[], [1, 0]]);
  setReadOnly(false);
  await program.interrupted.drainPendingAborts();
  expect([program.left(), await openUploads()]).toEqual([[0, 0], 0]);
});
