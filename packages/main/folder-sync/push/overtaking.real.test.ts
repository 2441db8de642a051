/*
 * Runs whole syncs of a folder on disk against a test server, to see what may overtake a large
 * upload and what must wait for it. `holdFilm` brings a run to the point where only a film's parts
 * are outstanding; a test then changes the folder or stops the run, and calls `release` to let the
 * parts go on. Whether a run is awaited before or after `release` matters: before it, the test
 * proves that the run does not depend on the held parts.
 */
import { once } from 'node:events';
import { renameSync, rmSync, truncateSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects } = testBucket(aws);
const patience = 10_000;
/**
 * 9 MiB is just above the 8 MiB up to which a file counts as small, so the film is sent beside the
 * run's other work.
 */
const film = Buffer.alloc(9 * 1024 ** 2, 'film');
const inStep = { lastSyncStatus: 'success', lastSyncError: null };

const part = { operation: 'UploadPart', key: 'copy/film' };

/** Syncs some files, and begins to send a film, whose parts are held until they are released. */
async function holdFilm(sync: TestFolderSync, fault: { status?: number; code?: string } = {}) {
  // `as large` shares the film's size but not its bytes, so its deletion is held back for its
  // size, not for equal content.
  sync.write({ kept: 'kept', 'deleted.txt': 'text', 'as large': Buffer.alloc(film.length) });
  await sync.sync();
  sync.write({ film });
  const { promise, resolve: release } = Promise.withResolvers<void>();
  // Set after the first sync, and for the film's key alone, so that nothing else is held.
  aws.fault(part, { ...fault, delay: promise });
  const run = sync.sync();
  await vi.waitFor(() => expect(aws.requests(part)).not.toEqual([]), patience);
  // The engine must be idle while the film is still held, or the next call could not start a pass
  // of its own.
  await vi.waitFor(() => expect(sync.engine.isBusy('photos')).toBe(false), patience);
  return { run, release };
}

const names = async () => Object.keys(await objects());

test('small changes do not wait for a large file', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const { run, release } = await holdFilm(sync);
  sync.write({ new: 'new' });
  // `deleted.txt` differs from the film in size and ending, so it goes at once. `as large` has the
  // film's size, and no ending either, so it is postponed until the film has arrived.
  for (const name of ['deleted.txt', 'as large']) rmSync(`${sync.folder}/${name}`);
  await sync.engine.syncProfile('photos', 'automatic');
  // What is as large as the film, or of its type, may be the same file, moved.
  await vi.waitFor(
    async () => expect(await names()).toEqual(['copy/', 'copy/as large', 'copy/kept', 'copy/new']),
    patience,
  );
  expect(sync.profile.lastSyncStatus).toBe('syncing');
  release();
  expect(await run).toEqual(inStep);
  expect(await names()).toEqual(['copy/', 'copy/film', 'copy/kept', 'copy/new']);
  // The second pass left the film's upload alone instead of beginning it anew.
  expect(aws.requests({ operation: 'CreateMultipartUpload', key: 'copy/film' })).toHaveLength(1);
  expect(sync.store.history.getSyncHistory('photos')).toMatchObject([
    { status: 'success', uploads: 2, deletes: 2 },
    { status: 'success', uploads: 3 },
  ]);
});

test('nothing goes that may be the last copy of a large file that could not be sent', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // The refused film is noted as unsent under its size and its ending. The postponed deletion of
  // `as large` finds that note and fails, which makes the run end with an error.
  const { run, release } = await holdFilm(sync, { status: 403, code: 'AccessDenied' });
  rmSync(`${sync.folder}/as large`);
  await sync.engine.syncProfile('photos', 'automatic');
  release();
  expect(await run).toMatchObject({ lastSyncStatus: 'error' });
  expect(await names()).toContain('copy/as large');
});

test.each(['pause', 'cancel'] as const)('a run that waits for a large file ends with a %s', async (mode) => {
  using sync = new TestFolderSync(aws.credentials);
  const { run, release } = await holdFilm(sync);
  await sync.engine.stopSync('photos', mode);
  // Awaited before `release`: stopping must not wait for the held part.
  expect(await run).toEqual({ lastSyncStatus: 'idle', lastSyncError: 'Sync cancelled' });
  release();
  expect(await sync.sync()).toEqual(inStep);
  expect(await names()).toContain('copy/film');
});

test('a large file that is moved while it is sent is only sent from its new place', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const { run, release } = await holdFilm(sync);
  renameSync(`${sync.folder}/film`, `${sync.folder}/moved`);
  await sync.engine.syncProfile('photos', 'automatic');
  // The old path is gone, so its upload is stopped, and `moved` is planned as a new file. Its key
  // is not the held one, so the run ends before `release`.
  expect(await run).toEqual(inStep);
  release();
  expect(await names()).toEqual(['copy/', 'copy/as large', 'copy/deleted.txt', 'copy/kept', 'copy/moved']);
});

test('a plan that waits for the user holds up no large file, and is not forgotten', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.updateProfile('photos', { notificationsEnabled: true });
  const { run, release } = await holdFilm(sync);
  // Three deletions are fewer than the 10 that the ratio asks for, but they are all the files
  // known so far, as the film is recorded only once it has arrived. That alone makes the plan
  // wait.
  for (const name of ['kept', 'deleted.txt', 'as large']) rmSync(`${sync.folder}/${name}`);
  await sync.engine.syncProfile('photos', 'automatic');
  await vi.waitFor(
    () => expect(sync.engine.getPendingConfirmations()).toMatchObject([{ deletes: 3 }]),
    patience,
  );
  expect(sync.notices).toHaveLength(1);
  release();
  expect(await run).toMatchObject({ lastSyncStatus: 'error' });
  expect(await names()).toEqual(['copy/', 'copy/as large', 'copy/deleted.txt', 'copy/film', 'copy/kept']);
  expect(sync.engine.getPendingConfirmations()).toHaveLength(1);
  expect(sync.notices).toHaveLength(1);
});

test('a run that is asked for does not wait for what goes on by itself', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const recovery = sync.engine.claim('photos', 'recovery', async (signal) => {
    // An abort that came earlier fires no event, so waiting for one would never end.
    if (!signal.aborted) await once(signal, 'abort');
  });
  await sync.sync();
  await recovery;
});

// Size in MiB, files per folder, and the part requests expected at once. Four folders have 4 × 2 =
// 8 large files for 4 shared lanes, or 4 × 5 = 20 small ones for 16, so some must wait in both
// cases.
test.each([
  ['large', 9, 2, 4],
  ['smaller', 6, 5, 16],
])(
  'many folders with %s files leave the line to other requests, and none waits when it is stopped',
  async (...each) => {
    const [, size, count, limit] = each;
    using sync = new TestFolderSync(aws.credentials);
    const ids = ['a', 'b', 'c', 'd'];
    // These names serve as keys too, since each profile's prefix is its folder's name.
    const filesOf = (id: string) => Array.from({ length: count }, (_, index) => `${id}/${index}`);
    for (const id of ids) {
      for (const name of filesOf(id)) {
        sync.write({ [name]: '' });
        // A file with a hole takes no room, and no time to be brought onto the disk.
        truncateSync(`${sync.folder}/${name}`, size * 1024 ** 2);
      }
      const place = { id, s3Prefix: id, localPath: `${sync.folder}/${id}` };
      sync.store.profiles.saveProfile({ ...sync.profile, ...place });
    }
    const { promise, resolve: release } = Promise.withResolvers<void>();
    aws.fault('UploadPart', { delay: promise });
    const runs = ids.map((id) => sync.engine.syncProfile(id, 'asked'));
    const totalFiles = ids.length * count;
    await vi.waitFor(() => {
      expect(sync.engine.getSyncState().globalProgress).toMatchObject({ totalFiles });
      expect(aws.requests('UploadPart')).toHaveLength(limit);
    }, patience);
    const isWaiting = (id: string) =>
      filesOf(id).some((key) => !aws.requests({ operation: 'UploadPart', key }).length);
    // A folder with a file that has not begun, so that the stop meets an upload still in line.
    const stopped = ids.find(isWaiting)!;
    await sync.engine.stopSync(stopped, 'cancel');
    // Nothing is released yet, so this would hang if a stopped upload had to wait for a free lane.
    await runs[ids.indexOf(stopped)];
    release();
    await Promise.all(runs);
    const sent = ids.filter((id) => id !== stopped).flatMap(filesOf);
    // Keys that end with a slash are folder markers, not files.
    expect((await names()).filter((name) => !name.endsWith('/'))).toEqual(sent);
  },
);
