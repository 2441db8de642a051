/*
 * Drives deletions, renames and their undoing through the request handlers, then reads the bucket
 * with a client of its own to see what is really there. Each test calls start() for a session
 * whose stores lie in the test's folder, and clean-up disposes the session assigned last. Writes
 * that go through put are unknown to the program unless a test reports them to RecentWrites. Races
 * are staged with faults that let a colleague write in the middle of a request.
 */
import { hash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  DeleteObjectCommand,
  GetObjectCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { browsingRequests } from '@corvane/bridge/objects/browsing.ts';
import { undoRequests } from '@corvane/bridge/workbench/undo.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { ShareRegistry } from '../../delivery/index.ts';
import { registerObjects } from '../../objects/index.ts';
import type { Place } from '../../s3/places/mirrors.ts';
import type { MovedObject } from '../../s3/places/movedObject.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { createWorkbench } from '../index.ts';
import { installGlobalMutationGuard } from '../mutationGuard.ts';
import { RecentWrites } from './recentWrites.ts';
import { registerUndo } from './registerUndo.ts';

const bucketName = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });
let folder: string;
let session: TestSession;
beforeEach(async () => {
  // A new folder for each test keeps recorded writes apart, while two starts within one test share
  // what was stored.
  folder = mkdtempSync(join(tmpdir(), 'corvane-undo-'));
  await keepVersions('Enabled');
});
// Needs a test to have called start(), since session has no value before that. The clock is put
// back here because the last test fakes Date.
afterEach(() => {
  vi.useRealTimers();
  session[Symbol.dispose]();
  rmSync(folder, { recursive: true });
});

const keepVersions = (Status: 'Enabled' | 'Suspended') =>
  aws
    .client()
    .send(new PutBucketVersioningCommand({ Bucket: bucketName, VersioningConfiguration: { Status } }));

/** The program as it starts anew, with what it has kept. */
function start(endpoint?: string) {
  // A second start replaces the shared variable, so a test that restarts must dispose the earlier
  // session itself.
  session = new TestSession(aws.credentials, endpoint);
  const stores = storesIn(folder);
  const writes = new RecentWrites(stores, () => session.identity.currentOwner());
  // The same instance goes to the session and to the workbench, so what the object handlers record
  // is what the undo handlers list.
  session.writes = writes;
  const workbench = createWorkbench(stores, () => 'work', writes);
  installGlobalMutationGuard(session.registry, workbench);
  registerObjects(session.registry, {
    ...session,
    shares: new ShareRegistry(stores),
    getMainWindow: () => session.window,
  });
  registerUndo(session.registry, { ...session, workbench });
  return { ...clientOf(session.registry, { ...browsingRequests, ...undoRequests }), workbench, writes };
}

/** As a colleague does, of whom this program knows nothing. */
const put = (Key: string, Body: string) =>
  aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body }));
/**
 * Answers undefined for every failure, so a missing object and one hidden by a delete marker look
 * the same. With 'null' as VersionId it reads the version written while versioning was suspended.
 */
const read = async (Key: string, VersionId?: string) => {
  try {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: bucketName, Key, VersionId }));
    return await Body!.transformToString();
  } catch {
    return undefined;
  }
};
type Api = ReturnType<typeof start>;
const list = async (api: Api) => {
  const reply = await api.zavuUndoList();
  if (!reply.success) throw new Error(reply.error);
  return reply;
};
/**
 * The list comes newest first, so its first entry is the latest change. There must be at least
 * one.
 */
const undoLast = async (api: Api) => {
  const [last] = (await list(api)).changes;
  return api.zavuUndoApply({ id: last!.id });
};

test('brings back what was deleted, also after a restart of the program', async () => {
  await put('a', 'first');
  await put('b', 'second');
  await start().deleteObjects({ bucketName, keys: ['a', 'b'] });
  expect(await read('a')).toBeUndefined();
  // Only the folder outlives this session, so the next one has to find the deletion in the stores.
  session[Symbol.dispose]();

  const api = start();
  expect(await list(api)).toMatchObject({
    changes: [{ operation: 'deleteObjects', bucketName, count: 2, keys: ['a', 'b'] }],
    elsewhere: 0,
  });
  expect(await undoLast(api)).toEqual({ success: true, undone: 2, failed: [] });
  expect([await read('a'), await read('b')]).toEqual(['first', 'second']);
  // Undone writes are forgotten, and the versions that came back were put by a colleague, so there
  // is nothing further to take back.
  expect((await list(api)).changes).toEqual([]);
});

test('takes several changes of one object back, one after the other', async () => {
  await put('a', 'first');
  const api = start();
  const owner = session.identity.currentOwner()!;
  for (const text of ['second', 'third']) {
    const { VersionId: versionId } = await put('a', text);
    // The put went past the program, so it is reported by hand. 'first' is not reported and stays
    // the version at which undoing ends.
    api.writes.onUploaded({ bucketName, key: 'a', versionId }, owner);
  }
  await api.deleteObjects({ bucketName, keys: ['a'] });
  await undoLast(api);
  expect(await read('a')).toBe('third');
  // The first undo removed the marker, which left 'third' as the newest under its recorded
  // version. This one copies 'second' into a new version, and its record is saved again with that
  // version and the original one as madeAs. The last undo needs both: the new one to see that
  // nobody wrote since, and madeAs to find 'first' just below the original.
  await undoLast(api);
  expect(await read('a')).toBe('second');
  await undoLast(api);
  expect(await read('a')).toBe('first');
});

test('gives a renamed object its old name again, and hides the new one', async () => {
  await put('old', 'text');
  const api = start();
  expect(await api.renameObject({ bucketName, sourceKey: 'old', destinationKey: 'new' })).toMatchObject({
    success: true,
  });
  const moves: MovedObject[] = [];
  // Registered only after the rename, so that moves holds just what the undo tells.
  session.work.register({ name: 'editors', onObjectMoved: (move) => void moves.push(move) });
  expect(await undoLast(api)).toMatchObject({ success: true, failed: [] });
  expect([await read('old'), await read('new')]).toEqual(['text', undefined]);
  // For a plain upload like this one the ETag is the MD5 of the body in quotes. Both ends of the
  // move carry it, as the content is the same.
  const eTag = `"${hash('md5', 'text')}"`;
  expect(moves).toMatchObject([
    { endpoint: 'aws', from: { bucketName, key: 'new', eTag }, to: { bucketName, key: 'old', eTag } },
  ]);
});

test('leaves a renamed object where it is when its old name cannot be brought back', async () => {
  await put('old', 'text');
  const api = start();
  // The change is recorded with the write of 'new' alone. A rename without its deletion is turned
  // down before anything is touched, since 'new' could be the last copy.
  session.writes = {
    isListening: () => true,
    // The answer to the deletion was lost.
    onWritten: (client, written) =>
      api.writes.onWritten(
        client,
        written.filter(({ isDeletion }) => !isDeletion),
      ),
  };
  await api.renameObject({ bucketName, sourceKey: 'old', destinationKey: 'new' });
  expect(await undoLast(api)).toMatchObject({ undone: 0, failed: [{ key: 'new' }] });
  expect(await read('new')).toBe('text');
});

test('leaves a renamed object where it is when somebody takes its old name at the last moment', async () => {
  await put('old', 'text');
  const api = start();
  await api.renameObject({ bucketName, sourceKey: 'old', destinationKey: 'new' });
  // Set after the rename, which deletes too, so that it meets the removal of the marker on 'old'.
  // The check after that removal finds the colleague's version instead of the expected one. As the
  // deletions come first and one failed, 'new' is not hidden.
  aws.fault('DeleteObject', { times: 1, meanwhile: () => put('old', "a colleague's") });
  expect(await undoLast(api)).toMatchObject({ undone: 0, failed: [{ key: 'old' }] });
  expect([await read('old'), await read('new')]).toEqual(["a colleague's", 'text']);
});

test('leaves a renamed object where it is while a move works on it, or if a mirror would delete it elsewhere', async () => {
  await put('old/a', 'text');
  const api = start();
  const renaming = { bucketName, sourceKey: 'old/a', destinationKey: 'new/a' };
  expect(await api.renameObject(renaming)).toMatchObject({ success: true });
  const [old, new_, source] = ['old/', 'new/', 'source/'].map((prefix) => ({
    endpoint: 'aws',
    bucketName,
    prefix,
  })) as [Place, Place, Place];
  // The undo would hide new/a, which lies in what this running job moves away.
  const job = { jobId: '1', from: new_, to: source, isMove: true, state: 'running' as const, remedy: '' };
  const jobs = [job];
  session.work.register({
    name: 'jobs',
    // Hands out the array itself, so the pop below ends the job without registering again.
    listJobPlaces: () => jobs,
    listMirrors: () => [{ name: 'Backup', source, destination: old }],
  });
  expect(await undoLast(api)).toMatchObject({ success: false, code: 'UnfinishedMove' });
  // Jobs are asked about before mirrors, so the mirror's refusal shows only once the job is gone.
  // The mirror writes to old/, where the undo would put the object back.
  jobs.pop();
  expect(await undoLast(api)).toMatchObject({ success: false, code: 'MirrorDestination' });
  expect([await read('old/a'), await read('new/a')]).toEqual([undefined, 'text']);
});

test('leaves alone what somebody has written since', async () => {
  await put('a', 'mine');
  await put('b', 'mine');
  const api = start();
  await api.deleteObjects({ bucketName, keys: ['a', 'b'] });
  // This version lies above the recorded delete marker, so the marker is no longer the newest and
  // 'a' is left alone. 'b' comes back all the same, hence one undone and one failed.
  await put('a', "a colleague's");
  expect(await undoLast(api)).toMatchObject({
    undone: 1,
    failed: [{ key: 'a', error: expect.stringContaining('written again since') }],
  });
  expect([await read('a'), await read('b')]).toEqual(["a colleague's", 'mine']);
});

test('hides nothing that somebody writes in the place of a new file at the last moment', async () => {
  await put('old', 'text');
  const api = start();
  await api.renameObject({ bucketName, sourceKey: 'old', destinationKey: 'new' });
  // The colleague writes during the look at 'new' that comes before it is hidden, so the version
  // check after that look has to notice. By then 'old' is back already, and both names end up with
  // an object.
  aws.fault('HeadObject', { times: 1, meanwhile: () => put('new', "a colleague's") });
  expect(await undoLast(api)).toMatchObject({ failed: [{ key: 'new' }] });
  expect([await read('old'), await read('new')]).toEqual(['text', "a colleague's"]);
});

test('replaces no old version where the bucket keeps no new ones any more', async () => {
  // Writes to a suspended bucket get the version 'null', and a later write while it is suspended
  // would replace them. Both keys start with such a version.
  await keepVersions('Suspended');
  for (const key of ['changed', 'new']) await put(key, 'oldest');
  await keepVersions('Enabled');
  // Leaves a delete marker as the version before 'third', so undoing 'new' would write a marker,
  // while undoing 'changed' would copy 'second'. Either write would take the place of 'oldest'.
  await aws.client().send(new DeleteObjectCommand({ Bucket: bucketName, Key: 'new' }));
  const api = start();
  const owner = session.identity.currentOwner()!;
  await put('changed', 'second');
  for (const key of ['changed', 'new']) {
    const { VersionId: versionId } = await put(key, 'third');
    api.writes.onUploaded({ bucketName, key, versionId }, owner);
  }
  await keepVersions('Suspended');
  expect(await undoLast(api)).toMatchObject({
    undone: 0,
    failed: expect.arrayContaining(
      ['changed', 'new'].map((key) => ({ key, error: expect.stringContaining('Turn versioning on') })),
    ),
  });
  // Asks for the 'null' versions by name, because newer versions lie above them.
  expect([await read('changed', 'null'), await read('new', 'null')]).toEqual(['oldest', 'oldest']);
});

test('copies the version before where the sign-in may remove none', async () => {
  await put('a', 'text');
  const api = start();
  await api.deleteObjects({ bucketName, keys: ['a'] });
  // With the marker not removable, the undo copies the earlier version above it instead, which
  // takes no right to delete.
  aws.fault('DeleteObject', { status: 403, code: 'AccessDenied' });
  expect(await undoLast(api)).toMatchObject({ success: true, failed: [] });
  expect(await read('a')).toBe('text');
});

test('finds the versions itself on servers that do not name them', async () => {
  await put('old', 'text');
  const api = start(aws.endpoint);
  session.writes = {
    isListening: () => true,
    onWritten: (client, written) =>
      api.writes.onWritten(
        client,
        written.map((write) => ({ ...write, versionId: undefined })),
      ),
  };
  await api.renameObject({ bucketName, sourceKey: 'old', destinationKey: 'new' });
  // The versions are looked up after the rename has answered, so the test waits until both 'old'
  // and 'new' are recorded.
  await expect.poll(async () => (await list(api)).changes[0]?.count).toBe(2);
  expect(await undoLast(api)).toMatchObject({ success: true, failed: [] });
  expect([await read('old'), await read('new')]).toEqual(['text', undefined]);
});

test('offers nothing without versions, on another connection, or after half an hour, and changes nothing when read-only', async () => {
  const api = start();
  // A deletion in a suspended bucket offers no undo, and the list names the bucket instead.
  await keepVersions('Suspended');
  await put('a', 'text');
  await api.deleteObjects({ bucketName, keys: ['a'] });
  expect(await list(api)).toMatchObject({ changes: [], withoutVersions: [bucketName] });

  await keepVersions('Enabled');
  await put('b', 'text');
  await api.deleteObjects({ bucketName, keys: ['b'] });
  // The change stays listed, but applying it is refused and 'b' stays hidden.
  api.workbench.profiles.setReadOnly('work', true);
  expect(await undoLast(api)).toMatchObject({ success: false, code: 'READ_ONLY_PROFILE' });
  expect(await read('b')).toBeUndefined();

  // Another owner sees only how many changes belong elsewhere, not what they are.
  session.signIn({ accessKeyId: 'AKIAOTHER', secretAccessKey: 'secret' });
  expect(await list(api)).toMatchObject({ changes: [], elsewhere: 1 });
  // Only Date is faked, so timers keep running. 31 minutes is just past the half hour for which
  // changes are kept.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 60_000 });
  expect(await list(api)).toMatchObject({ changes: [], elsewhere: 0, withoutVersions: [] });
});
