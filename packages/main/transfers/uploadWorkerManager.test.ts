/*
 * Runs the upload manager against a small worker program in a real thread, with a resume journal
 * in a temporary folder. The object key chooses how that worker behaves, so "send" succeeds while
 * "hang" never ends. A successful result brings back in `location`, as JSON, what the worker has
 * heard. What the manager tells the window gathers in `pushed`, and what it tells its other
 * collaborators in `told`; both start empty for each test.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { getUploadKey } from './cancelledUploads.ts';
import { ResumeJournal } from './resume-journal/resumeJournal.ts';
import { makeUploadStateKey } from './resume-journal/uploadStateKey.ts';
import { UploadWorkerManager, type UploadWorkerManagerOptions } from './uploadWorkerManager.ts';

const script = new URL('./upload-manager/testWorker.ts', import.meta.url);
const credentials = { credentials: null, authMode: 'accessKey', editIdentity: 'ada' } as const;
/**
 * The task that `start` builds has no profile name, so the manager records null for it. Lookups
 * with this owner still find the upload, as they do not depend on that name.
 */
const ada = { identity: 'ada', endpoint: 'aws', profileName: 'work' };

let folder: string;
/**
 * The manager gets this same instance, so a spy on one of its methods takes effect inside the
 * manager too.
 */
let journal: ResumeJournal;
let pushed: [channel: string, payload: Record<string, unknown>][];
/**
 * Three sources share this list: progress as six values, a Region as a pair, and a changed login
 * as an object. Tests tell them apart by shape or position.
 */
let told: unknown[];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-manager-'));
  journal = new ResumeJournal(folder);
  pushed = [];
  told = [];
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

function newManager(more: Partial<UploadWorkerManagerOptions> = {}): UploadWorkerManager {
  return new UploadWorkerManager({
    resumeJournal: journal,
    transferJournal: { updateActiveTransferProgress: (...progress) => void told.push(progress) },
    clients: {
      // A test that gets as far as asking for an S3 client fails here instead of reaching the
      // network.
      getClient: () => {
        throw new Error('Not signed in');
      },
      noteRegion: (...place) => void told.push(place),
    },
    identity: { currentOwner: () => ada },
    getMainWindow: () => ({ page: { send: (channel, payload) => pushed.push([channel, payload as never]) } }),
    onCliIdentityChanged: (change) => told.push(change),
    script,
    ...more,
  });
}

/**
 * The manager enters the upload in its map before it first awaits, so a test may cancel or pause
 * it right after this call. Taking the session number also sets the worker going. The identity is
 * not part of the upload key: uploads of "ada" and "bob" to one object exclude each other.
 */
function start(manager: UploadWorkerManager, s3Key: string, identity = 'ada') {
  const place = { bucketName: 'b', s3Key, filePath: `/home/${s3Key}` };
  return manager.startUploadAndWait(
    {
      ...place,
      uploadKey: getUploadKey('aws', 'b', s3Key),
      region: 'eu-west-1',
      partSize: 1,
      queueSize: 1,
      identity,
      endpoint: 'aws',
      hasWebsiteHosting: false,
    },
    { profileName: 'work', region: 'eu-west-1', sessionId: manager.nextSessionId() },
  );
}

const keyOf = (s3Key: string) => getUploadKey('aws', 'b', s3Key);

it('hands the session to the worker before its first upload, and tells the window how that went', async () => {
  const manager = newManager();
  manager.updateCredentials(credentials);
  // No worker listens yet, so the new identity travels within the first credentials message and
  // needs no message of its own.
  manager.setEditIdentity('ada again');
  const { location, ...result } = await start(manager, 'send');
  expect(result).toEqual({ s3Key: 'send', filePath: '/home/send', success: true, checksumCRC32: 'crc' });
  expect(JSON.parse(location!)).toMatchObject([
    { type: 'updateCredentials', authMode: 'accessKey', editIdentity: 'ada again' },
    { type: 'startUpload', task: { s3Key: 'send', sessionId: 1 } },
  ]);
  const context = { s3Key: 'send', bucketName: 'b', profileName: 'work', region: 'eu-west-1' };
  // Only the newest progress of an upload is pushed, and before its end.
  expect(pushed).toMatchObject([
    ['upload-progress', { ...context, transferredBytes: 100, totalBytes: 100 }],
    ['upload-file-complete', { ...context, success: true, checksumVerified: true }],
  ]);
  // The list of transfers hears of progress directly from the manager, not by way of the window's
  // events.
  expect(told.at(-1)).toEqual(['upload', 'b', 'send', 100, 100, 'aws']);

  // The identity is unchanged, so nothing is sent. The worker's third message, first after
  // `slice(2)`, is therefore already the one about "bob".
  manager.setEditIdentity('ada again');
  manager.setEditIdentity('bob');
  const again = await start(manager, 'send');
  expect(JSON.parse(again.location!).slice(2)).toMatchObject([
    { type: 'editIdentity', identity: 'bob' },
    { type: 'startUpload', task: { sessionId: 2 } },
  ]);
});

it('runs one upload of a key at a time, also while the worker is only starting', async () => {
  const manager = newManager();
  const first = start(manager, 'wait');
  await expect(start(manager, 'wait')).rejects.toThrow('An upload is already in progress for wait');
  expect([manager.getActiveUploadCount(), manager.isUploadActive(keyOf('wait'))]).toEqual([1, true]);
  // The worker may not know of the upload yet. The manager then remembers the cancel and sends it
  // right after `startUpload`.
  await manager.cancelUpload(keyOf('wait'), 'wait', ada);
  expect(await first).toMatchObject({ manuallyCanceled: true });
  expect(manager.hasActiveUploads()).toBe(false);
});

describe('when the worker dies', () => {
  it.each([
    ['crash', 'Worker crashed: out of luck'],
    ['leave', 'Worker exited unexpectedly'],
  ])('after a %s, ends all that waits, and starts another for the next upload', async (way, reason) => {
    const manager = newManager();
    manager.updateCredentials(credentials);
    const uploads = ['hang', 'wait'].map((s3Key) => start(manager, s3Key));
    await expect.poll(() => manager.getActiveUploadCount()).toBe(2);
    const cancel = manager.cancelUpload(keyOf('hang'), 'hang', ada);
    // The expectation is attached before anything is awaited; otherwise the cancel could fail
    // while nobody handles its rejection.
    const cancelled = expect(cancel).rejects.toThrow(reason);
    uploads.push(start(manager, way));
    // Once handed to the worker, an upload that loses it resolves with a failure instead of
    // rejecting.
    expect(await Promise.all(uploads)).toEqual(
      ['hang', 'wait', way].map((s3Key) => ({ s3Key, success: false, error: reason })),
    );
    await cancelled;
    expect([manager.getActiveUploadCount(), pushed]).toEqual([0, []]);
    const { location } = await start(manager, 'send');
    // A new worker has heard nothing, so it is given the credentials again before its first
    // upload.
    expect(JSON.parse(location!)).toMatchObject([{ type: 'updateCredentials' }, { type: 'startUpload' }]);
  });

  it('gives up one that never listens, and frees the key', async () => {
    const manager = newManager({ script: new URL('./deafWorker.ts', script), timeouts: { ready: 50 } });
    // These fail before `startUpload` is sent, so the calls themselves reject, unlike uploads
    // whose worker dies later.
    const uploads = await Promise.allSettled([start(manager, 'send'), start(manager, 'wait')]);
    expect(uploads.map((upload) => upload.status === 'rejected' && upload.reason.message)).toEqual([
      'Worker ready timeout',
      'Worker ready timeout',
    ]);
    expect(manager.getActiveUploadCount()).toBe(0);
  });

  it('says where its program should be', async () => {
    const manager = newManager({ script: new URL('./missing.ts', script) });
    await expect(start(manager, 'send')).rejects.toThrow(/^Upload worker script not found at .*missing\.ts$/);
    expect(manager.hasActiveUploads()).toBe(false);
  });
});

describe('rows of the journal', () => {
  it('are kept before the worker hears so', async () => {
    const manager = newManager();
    const { location } = await start(manager, 'keep');
    expect(JSON.parse(location!)).toEqual({
      type: 'stateUpdateAck',
      requestId: keyOf('keep'),
      success: true,
    });
    const place = { bucketName: 'b', s3Key: 'keep', filePath: '/home/keep' };
    const row = { ...place, uploadId: 'new', identity: 'ada', endpoint: 'aws' };
    const stateKey = makeUploadStateKey('b', 'keep', '/home/keep');
    // A second journal on the same folder shows that the row has reached the disk.
    expect(await new ResumeJournal(folder).getUploadState()).toEqual({ [stateKey]: row });

    // Another sign-in's upload of the same file has a row of its own.
    await start(manager, 'keep', 'bob');
    const rows = await journal.getUploadState();
    // Bob's row now has the plain state key, and Ada's has moved to another one, so hers is looked
    // for among the values.
    expect(rows[stateKey]).toEqual({ ...row, identity: 'bob' });
    expect(Object.values(rows)).toContainEqual(row);
  });

  it('are removed for their owner alone', async () => {
    const manager = newManager();
    const place = { bucketName: 'b', s3Key: 'drop', filePath: '/home/drop', uploadId: 'u', endpoint: 'aws' };
    const bobs = { ...place, identity: 'bob' };
    // Bob's row has the key that Ada's would normally have, so the right row can only be found by
    // its owner.
    await journal.setUploadState({
      [makeUploadStateKey('b', 'drop', '/home/drop')]: bobs,
      old: { ...place, identity: 'ada' },
    });
    await start(manager, 'drop');
    expect(Object.values(await journal.getUploadState())).toEqual([bobs]);
  });

  it('that cannot be written stop the upload with the reason', async () => {
    const manager = newManager();
    vi.spyOn(journal, 'editUploadState').mockRejectedValue(new Error('The disk is full'));
    const { location } = await start(manager, 'keep');
    expect(JSON.parse(location!)).toMatchObject({ success: false, error: 'The disk is full' });
  });
});

describe('stopping', () => {
  it('cancels an upload that is being paused', async () => {
    const manager = newManager();
    await start(manager, 'send');
    const upload = start(manager, 'wait');
    // Lets `startUpload` go out first. Before that, the cancel would replace the remembered pause,
    // and the worker would hear only the cancel.
    await setImmediate();
    // Four calls make two messages: a repeated stop only waits for the same end, while a cancel
    // still overrides a pause.
    const stopped = [
      manager.pauseUpload(keyOf('wait')),
      manager.pauseUpload(keyOf('wait')),
      manager.cancelUpload(keyOf('wait'), 'wait', ada),
      manager.cancelUpload(keyOf('wait'), 'wait', ada),
    ];
    expect(await upload).toMatchObject({ manuallyCanceled: true });
    await Promise.all(stopped);
    const { location } = await start(manager, 'send');
    const heard = JSON.parse(location!).map(({ type }: { type: string }) => type);
    expect(heard).toEqual(['startUpload', 'startUpload', 'pauseUpload', 'cancelUpload', 'startUpload']);
  });

  it('pauses everything when the program ends, to go on at the next start', async () => {
    const manager = newManager();
    const uploads = ['wait 1', 'wait 2'].map((s3Key) => start(manager, s3Key));
    await manager.pauseAll();
    expect(await Promise.all(uploads)).toMatchObject([{ paused: true }, { paused: true }]);
    // This upload has ended, so the call sends nothing, and the worker has heard exactly two
    // pauses.
    await manager.pauseUpload(keyOf('wait 1'));
    const { location } = await start(manager, 'send');
    const pauses = JSON.parse(location!).filter(({ type }: { type: string }) => type === 'pauseUpload');
    expect(pauses).toMatchObject([{ resumes: true }, { resumes: true }]);
  });

  it('tells when an upload does not stop in time; it counts as running', async () => {
    const manager = newManager({ timeouts: { stop: 50 } });
    void start(manager, 'hang');
    await expect(manager.pauseUpload(keyOf('hang'))).rejects.toThrow(
      'Timed out waiting for upload pause: hang',
    );
    // The timeout has not removed the upload, so it can still be cancelled, and is counted below.
    await expect(manager.cancelAll(ada)).rejects.toThrow(
      'Timed out waiting for upload cancellation cleanup: hang',
    );
    expect([manager.hasActiveUploads(ada), manager.hasActiveUploads({ ...ada, identity: 'bob' })]).toEqual([
      true,
      false,
    ]);
  });
});

it('follows an upload to another Region, unless somebody else is signed in', async () => {
  const manager = newManager();
  manager.updateCredentials(credentials);
  // Events follow any upload to its new Region, but the clients are told only if its identity is
  // the one signed in, here "ada".
  await start(manager, 'move', 'bob');
  const place = ['b', 'eu-west-2'];
  expect(told).not.toContainEqual(place);
  // The window's `send` looks up this variable at each call, so later events go to the new array.
  pushed = [];
  await start(manager, 'move');
  expect(told).toContainEqual(place);
  expect(pushed).toMatchObject([
    ['upload-progress', { region: 'eu-west-2' }],
    ['upload-file-complete', { region: 'eu-west-2' }],
  ]);
});

it('reports a changed AWS CLI login', async () => {
  const manager = newManager();
  expect(await start(manager, 'doubt')).toMatchObject({ paused: true });
  // The single entry also shows that no progress was reported.
  expect(told).toMatchObject([{ profileName: 'work', reason: 'no longer Ada', expected: { account: '1' } }]);
});
