/*
 * Checks how the upload manager cancels, pauses and cleans up multipart uploads, with a real
 * journal on disk, a local AWS and a scripted worker in place of the real one. Tests open
 * multipart uploads directly on the server, write matching journal rows, then compare what the
 * manager leaves in both. Folder, journal and manager are new for each test, but the bucket is
 * shared and keeps uploads left open, so later tests look only for their own key.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  ListMultipartUploadsCommand,
  S3Client,
} from '@aws-sdk/client-s3';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../test/aws/index.ts';
import { getUploadKey } from './cancelledUploads.ts';
import { ResumeJournal } from './resume-journal/resumeJournal.ts';
import type { UploadStateEntry } from './resume-journal/uploadStateEntry.ts';
import { type OwnJournal, UploadWorkerManager } from './uploadWorkerManager.ts';

const ada = { identity: 'ada', endpoint: 'aws', profileName: 'work' };
const Bucket = 'films';
let aws: LocalAws;
let client: S3Client;
let folder: string;
let journal: ResumeJournal;
let manager: UploadWorkerManager;
/**
 * The manager asks for this through a callback each time, so a test can change who is signed in
 * midway.
 */
let signedIn: Owner;

beforeAll(async () => {
  aws = await startLocalAws();
  const { endpoint, region, credentials } = aws;
  // One attempt only: the SDK repeats nothing, so a single refusal or delay reaches the manager as
  // it is.
  client = new S3Client({ endpoint, region, credentials, maxAttempts: 1 });
  await aws.client().send(new CreateBucketCommand({ Bucket }));
});
beforeEach(() => {
  signedIn = ada;
  folder = mkdtempSync(join(tmpdir(), 'corvane-manager-'));
  journal = new ResumeJournal(folder);
  manager = new UploadWorkerManager({
    resumeJournal: journal,
    transferJournal: { updateActiveTransferProgress() {} },
    clients: { getClient: () => client, noteRegion() {} },
    identity: { currentOwner: () => signedIn },
    getMainWindow: () => null,
    onCliIdentityChanged() {},
    script: new URL('./upload-manager/testWorker.ts', import.meta.url),
    timeouts: { abort: 1000 },
  });
});
afterEach(() => {
  aws.reset();
  rmSync(folder, { recursive: true });
});
afterAll(async () => {
  client.destroy();
  await aws.stop();
});

/** Begins a multipart upload, and answers the journal's row of it. */
async function begin(Key: string, more: Partial<UploadStateEntry> = {}): Promise<UploadStateEntry> {
  const { UploadId } = await aws.client().send(new CreateMultipartUploadCommand({ Bucket, Key }));
  const row = { filePath: `/home/${Key}`, s3Key: Key, bucketName: Bucket, uploadId: UploadId! };
  // The extra fields come last and win, even when undefined: "identity: undefined" removes the
  // owner that was set just before.
  return { ...row, identity: 'ada', endpoint: 'aws', ...more };
}

async function open(): Promise<(string | undefined)[]> {
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  return Uploads.map(({ Key }) => Key);
}

/**
 * Starts an upload through the manager and answers its ending. The manager's own journal is used
 * unless one is passed in, which then comes with an overseer.
 */
function run(s3Key: string, identity: string, ownJournal?: OwnJournal) {
  const place = { bucketName: Bucket, s3Key, filePath: `/home/${s3Key}` };
  const how = { region: 'us-east-1', partSize: 1, queueSize: 1, hasWebsiteHosting: false };
  const uploadKey = getUploadKey('aws', Bucket, s3Key);
  return manager.startUploadAndWait(
    { ...place, ...how, uploadKey, identity, endpoint: 'aws' },
    { sessionId: manager.nextSessionId(), overseer: ownJournal && { onProgress() {}, journal: ownJournal } },
  );
}

it('cancels all of one sign-in, and touches nothing of another', async () => {
  // One row differs from the sign-in by identity, the other only by endpoint. Both have to match
  // before a row counts as the same owner's.
  const bobs = {
    bob: await begin('bob', { identity: 'bob' }),
    elsewhere: await begin('elsewhere', { endpoint: 'https://other' }),
  };
  // "earlier" has no identity and is matched by its profile name. "gone" carries an ID the server
  // does not know: its row must go all the same, while the upload really opened for it stays in
  // the list below.
  await journal.setUploadState({
    paused: await begin('paused', { status: 'paused' }),
    earlier: await begin('earlier', { identity: undefined, profileName: 'work' }),
    gone: { ...(await begin('gone')), uploadId: 'gone' },
    ...bobs,
  });
  const [adas, others] = [run('wait ada', 'ada'), run('wait bob', 'bob')];
  await manager.cancelAll(ada);
  expect(await adas).toMatchObject({ manuallyCanceled: true });
  expect(manager.isUploadActive(getUploadKey('aws', Bucket, 'wait bob'))).toBe(true);
  expect(await journal.getUploadState()).toEqual(bobs);
  expect(await open()).toEqual(['bob', 'elsewhere', 'gone']);
  // Ends the upload that was spared, so that its promise settles and nothing runs on into the next
  // test.
  await manager.pauseAll();
  expect(await others).toMatchObject({ paused: true });
});

it('leaves an upload with a journal of its own to who oversees it', async () => {
  const rows: unknown[] = [];
  const own: OwnJournal = { row: undefined, keep: async (row) => void rows.push(row), getLimit: () => 0 };
  await run('keep', 'ada', own);
  await run('drop', 'ada', own);
  // The null is how the manager tells this journal to drop its row. The shared journal stays empty
  // throughout.
  expect(rows).toEqual([expect.objectContaining({ s3Key: 'keep', uploadId: 'new' }), null]);
  expect(await journal.getUploadState()).toEqual({});

  const upload = run('wait', 'ada', own);
  await manager.cancelAll(ada);
  const uploadKey = getUploadKey('aws', Bucket, 'wait');
  // cancelAll passes over an upload that has an overseer, even with the same owner. Only the
  // direct pause below stops it.
  expect(manager.isUploadActive(uploadKey)).toBe(true);
  await manager.pauseUpload(uploadKey);
  expect(await upload).toMatchObject({ paused: true });
});

it('keeps the record of parts that could not be thrown away, until they are', async () => {
  const row = await begin('kept');
  const other = await begin('other');
  // Same S3 key but another file and another upload ID, so one cancel has to clean up two uploads.
  const sameKey = await begin('kept', { filePath: '/elsewhere/kept' });
  await journal.setUploadState({ row, sameKey, other });
  const cancel = () => manager.cancelUpload(getUploadKey('aws', Bucket, 'kept'), 'kept', ada);
  const withdraw = aws.fault(
    { operation: 'AbortMultipartUpload' },
    { status: 403, code: 'AccessDenied', message: 'Not allowed', times: 1 },
  );
  await expect(cancel()).rejects.toThrow('Could not clean up multipart upload for kept: Not allowed');
  const marked = { canceled: true, status: 'cleanup-required', cleanupError: 'Not allowed' };
  // A second journal on the same folder reads what is on disk, not what the first one holds in
  // memory.
  const left = Object.values(await new ResumeJournal(folder).getUploadState());
  // Of the two aborts one was refused. Its row stays beside "other", while the row of the abort
  // that worked is gone. Which of the two it was is left open.
  expect(left).toHaveLength(2);
  expect(left).toContainEqual(other);
  expect(left).toContainEqual(expect.objectContaining(marked));
  withdraw();
  await cancel();
  expect(await journal.getUploadState()).toEqual({ other });
  expect(await open()).not.toContain('kept');
});

it('asks no other server to throw away parts, but keeps their record for the next sign-in', async () => {
  signedIn = { identity: 'bob', endpoint: 'https://storage.test', profileName: 'home' };
  await journal.setUploadState({ row: await begin('left') });
  await expect(manager.cancelUpload(getUploadKey('aws', Bucket, 'left'), 'left', ada)).rejects.toThrow(
    'This belongs to “work” at Amazon S3. Sign in there to go on with it.',
  );
  // The current sign-in is at another endpoint, so the abort must not be sent with its client. The
  // row is marked as canceled instead, and cancelAll finishes the job once the owner is back.
  expect(aws.requests('AbortMultipartUpload')).toEqual([]);
  expect(await journal.getUploadState()).toMatchObject({ row: { canceled: true } });
  signedIn = ada;
  await manager.cancelAll(ada);
  expect(await open()).not.toContain('left');
});

it('holds up nobody else while a server does not answer, and gives up in time', async () => {
  const row = await begin('slow');
  await journal.setUploadState({ row });
  const answer = Promise.withResolvers<void>();
  aws.fault({ operation: 'AbortMultipartUpload' }, { delay: answer.promise });
  // The handler is attached at once, so the later rejection turns into its message and does not
  // count as unhandled.
  const cancelled = manager.cancelAll(ada).catch((error) => error.message);
  await expect.poll(() => aws.requests('AbortMultipartUpload')).toHaveLength(1);
  // Already now nothing would go on with it after a restart.
  expect(await new ResumeJournal(folder).getUploadState()).toMatchObject({ row: { canceled: true } });
  const next = { ...row, uploadId: 'next' };
  await journal.editUploadState((rows) => {
    rows.row = next;
    return true;
  });
  // setImmediate answers on the next turn of the event loop. If it wins, the journal edit above
  // got through while the cancel was still waiting for the server.
  expect(await Promise.race([cancelled, setImmediate('still waiting')])).toBe('still waiting');
  expect(await cancelled).toBe(
    'Could not clean up multipart upload for slow: The server did not answer in time.',
  );
  // The row now names another upload ID, so the end of the old cancel must neither delete nor mark
  // it.
  expect(await journal.getUploadState()).toEqual({ row: next });
  answer.resolve();
});
