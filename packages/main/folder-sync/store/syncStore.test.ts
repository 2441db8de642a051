/*
 * Runs the sync store on real files and a real SQLite database. Each test gets a temporary folder
 * and a store of its own; what outlasts the program is checked by closing that store and opening
 * another on the same folder. Damaged data and data of earlier versions are written straight into
 * the folder after the store is made but before its first use, so these tests need the store to
 * read its files only when asked.
 */
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { noCounts } from '../run/runSummary.ts';
import { readHashCache } from './hashCaches.ts';
import type { PendingUploadEntry } from './pendingUploads.ts';
import { openSyncStore, type SyncStore } from './syncStore.ts';

let folder: string;
let store: SyncStore;
const errors: string[] = [];

/**
 * Closes first, so that pending profiles are written and the database is let go. The new store
 * replaces the shared variable: helpers that read `store` and the cleanup then work on it, while
 * members taken out of the old one still belong to that.
 */
const reopened = () => {
  store.close();
  store = openSyncStore({ userDataFolder: folder, onError: (message) => errors.push(message) });
  return store;
};
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-sync-'));
  store = openSyncStore({ userDataFolder: folder, onError: (message) => errors.push(message) });
  for (const method of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, method).mockImplementation(() => {});
});
// The store closes before the folder goes, because closing may still write profiles into it.
// `errors` is emptied in place, since the callbacks of the stores hold this very array.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  store.close();
  errors.length = 0;
  rmSync(folder, { recursive: true });
});

const profile = (id: string, more: Partial<FolderSyncProfile> = {}): FolderSyncProfile => ({
  id,
  name: id,
  localPath: `/home/ada/${id}`,
  bucketName: 'films',
  s3Prefix: id,
  region: 'eu-west-1',
  enabled: true,
  autoSync: true,
  excludePatterns: [],
  lastSyncAt: null,
  lastSyncStatus: null,
  lastSyncError: null,
  createdAt: '2027-01-01T00:00:00.000Z',
  ...more,
});

/**
 * A function, like the `path` helpers below, because `folder` has no value until a test begins.
 */
const pathOf = (name: string) => join(folder, name);
const damaged = () => readdirSync(folder).filter((name) => name.endsWith('.damaged'));

describe('profiles', () => {
  const path = () => pathOf('folder_sync_profiles.json');
  const ids = () => store.profiles.getProfiles().map(({ id }) => id);

  test('keep their order, id and time of creation, and are there after the next start', () => {
    // Saved in an order that is not alphabetical, so that sorting would show. Saving "b" again
    // must replace it where it stands and not move it to the end.
    for (const id of ['b', 'a', 'c']) store.profiles.saveProfile(profile(id));
    store.profiles.saveProfile(profile('b', { name: 'changed' }));
    // An update ignores `id` and `createdAt`: "a" keeps both and takes over only the error and
    // `enabled`.
    const changes = { id: 'x', createdAt: 'now', lastSyncError: 'full', enabled: false };
    const changed = profile('a', { lastSyncError: 'full', enabled: false });
    expect(store.profiles.updateProfile('a', changes)).toEqual(changed);
    expect(store.profiles.updateProfile('unknown', changes)).toBeUndefined();
    store.profiles.deleteProfile('c');
    // Both elements are evaluated before the loop starts, so the first is the old store, already
    // closed, which must still answer; the second has read the disk.
    for (const { profiles } of [store, reopened()]) {
      expect(profiles.getProfiles()).toEqual([profile('b', { name: 'changed' }), changed]);
    }
    // No temporary file is left over, and there is no database either, as nothing here has asked
    // for one.
    expect(readdirSync(folder).sort()).toEqual([
      'folder_sync_profiles.json',
      'folder_sync_profiles.json.bak',
    ]);
  });

  test.each([
    ['cut', '{"a": {"id"'],
    ['empty', ''],
    ['of another kind', '[]'],
  ])('come from the backup when the file is %s, which is put aside', (_, content) => {
    store.profiles.saveProfile(profile('a'));
    store.profiles.saveProfile(profile('b'));
    // The backup is one write behind: after saving "a" and then "b" it holds "a" alone. With the
    // main file damaged, "b" is therefore lost and "a" comes back.
    writeFileSync(path(), content);
    reopened();
    expect(ids()).toEqual(['a']);
    // The damaged content is kept unchanged under another name, and saving must work again after
    // the recovery.
    expect(damaged().map((name) => readFileSync(pathOf(name), 'utf8'))).toEqual([content]);
    store.profiles.saveProfile(profile('c'));
    reopened();
    expect(ids()).toEqual(['a', 'c']);
  });

  test('come from a write that was whole when the program was killed', () => {
    store.profiles.saveProfile(profile('a'));
    // Sets the file's time to one second after the start of 1970, so that the temporary file is
    // clearly the newer one. Being whole and newer, it wins, and "b" is found though it never
    // reached the main file.
    utimesSync(path(), 1, 1);
    writeFileSync(`${path()}.tmp`, JSON.stringify({ a: profile('a'), b: profile('b') }));
    reopened();
    expect(ids()).toEqual(['a', 'b']);
  });

  test('that could not be written are kept, and written with the next change', () => {
    store.profiles.saveProfile(profile('a'));
    // A folder with the name of the temporary file makes each write fail until it is removed.
    mkdirSync(`${path()}.tmp`);
    store.profiles.saveProfile(profile('b'));
    // Exactly one message, which also has to give a reason after the colon. The profile that was
    // not written stays in memory, so saving "c" later writes all three.
    expect(errors).toEqual([expect.stringMatching(/^Failed to save sync profiles: ./)]);
    expect(ids()).toEqual(['a', 'b']);
    rmSync(`${path()}.tmp`, { recursive: true });
    store.profiles.saveProfile(profile('c'));
    reopened();
    expect(ids()).toEqual(['a', 'b', 'c']);
  });

  test('of earlier versions are taken over, and one without a bucket is left out', () => {
    // The old form has no name, region or `enabled`, calls automatic sync differently and has a
    // field that is no longer known. The missing values are filled in, and the prefix "/a//b/"
    // becomes "a/b".
    const { id, localPath, bucketName, createdAt } = profile('a');
    const old = {
      id,
      localPath,
      bucketName,
      createdAt,
      autoSyncEnabled: true,
      machineId: 'x',
      s3Prefix: '/a//b/',
    };
    // "b" has an empty bucket name and "c" none at all; both are left out without harm to "a".
    const profiles = { a: old, b: { ...old, id: 'b', bucketName: '' }, c: { localPath } };
    writeFileSync(path(), JSON.stringify({ profiles, hashCaches: {} }));
    expect(store.profiles.getProfiles()).toEqual([
      profile('a', { name: 'Untitled', s3Prefix: 'a/b', region: '' }),
    ]);
  });
});

describe('hash caches', () => {
  // The time has a fraction on purpose. SQLite keeps 1.5 as it is even in a column declared
  // INTEGER, because converting it would lose something, and the tests expect it back unrounded.
  const entry = (md5: string, more = {}) => ({ size: 3, mtimeMs: 1.5, md5, ...more });

  test('change in one step, and another thread reads them', () => {
    const { hashCaches } = store;
    hashCaches.applyHashCacheChanges(
      'a',
      [
        ['x/ü', entry('1', { eTag: '"e"' })],
        ['y', entry('2')],
      ],
      [],
    );
    hashCaches.applyHashCacheChanges('b', [['y', entry('3')]], []);
    // "z" is both written and removed in one call and must be gone afterwards, so removals count
    // last. Removing an unknown path does nothing, and "y" of profile "b" is not touched by the
    // change to "y" here.
    hashCaches.applyHashCacheChanges(
      'a',
      [
        ['y', entry('4')],
        ['z', entry('5')],
      ],
      ['z', 'unknown'],
    );
    // The first entry is valid and the second breaks a NOT NULL column midway. "w" must not be
    // found below, which shows that the whole change is rolled back and not just the failing row.
    const failing = function* () {
      yield ['w', entry('6')] as const;
      yield ['v', entry(null as never)] as const;
    };
    expect(() => hashCaches.applyHashCacheChanges('a', failing(), [])).toThrow('NOT NULL');
    const expected = new Map([
      ['x/ü', entry('1', { eTag: '"e"' })],
      ['y', entry('4')],
    ]);
    // `readHashCache` gets only the path of the database, as a scan in another thread does, and
    // reads while the store still has it open.
    expect(readHashCache(store.databasePath, 'a')).toEqual(expected);
    expect(reopened().hashCaches.getHashCache('a')).toEqual(expected);
    // A file without a known ETag is listed with an empty string, not left out.
    expect(store.hashCaches.getETags('a')).toEqual(
      new Map([
        ['x/ü', '"e"'],
        ['y', ''],
      ]),
    );
    store.hashCaches.clearHashCache('a');
    expect(['a', 'b'].map((id) => store.hashCaches.countHashEntries(id))).toEqual([0, 1]);
  });

  test('of earlier versions are taken over once, with composed names', () => {
    // The import goes through the ids of the known profiles, so the profile must be saved before
    // the database is first opened.
    store.profiles.saveProfile(profile('a'));
    // Earlier caches are named after the first 16 hex digits of the SHA-256 of the profile's id.
    const name = `${createHash('sha256').update('a').digest('hex').slice(0, 16)}.json`;
    const path = join(folder, 'folder_sync_caches', name);
    mkdirSync(join(folder, 'folder_sync_caches'));
    const later = entry('later', { mtimeMs: 2 });
    // The first two keys are the same name, once as "u" with a combining mark and once as a single
    // character. They become one entry, and the one with time 2 stays although the one with 1.5
    // follows it. The incomplete entry is dropped.
    writeFileSync(path, JSON.stringify({ 'u\u0308': later, ü: entry('earlier'), bad: { size: 1 } }));
    // Asking for `databasePath` is the first use of the database here: it opens it, and that runs
    // the import.
    expect(readHashCache(store.databasePath, 'a')).toEqual(new Map([['ü', later]]));
    // The new name keeps the next start from importing the file again. Clearing the cache removes
    // the renamed file too.
    expect([existsSync(path), existsSync(`${path}.migrated`)]).toEqual([false, true]);
    store.hashCaches.clearHashCache('a');
    expect(existsSync(`${path}.migrated`)).toBe(false);
  });
});

describe('a damaged database is put aside and a new one begun', () => {
  // Each row takes more than ten bytes, so 2000 of them need well over the 20,000 bytes that the
  // truncation below leaves. Closing brings what is in the write-ahead log into the main file,
  // which is the one that gets cut.
  const fill = () => {
    const entries = Array.from(
      { length: 2000 },
      (_, index) => [`${index}`, { size: 1, mtimeMs: 1, md5: 'x' }] as const,
    );
    store.hashCaches.applyHashCacheChanges('a', entries, []);
    store.close();
  };

  test('when it is no database', () => {
    writeFileSync(pathOf('folder_sync.db'), 'no database, but as long as the header of one would be');
    expect(store.hashCaches.countHashEntries('a')).toBe(0);
    expect(damaged()).toHaveLength(1);
  });

  test('when a part of it is gone, also if another thread has found out', () => {
    fill();
    truncateSync(pathOf('folder_sync.db'), 20_000);
    let failure: unknown;
    try {
      // Uses the plain path, since `store.databasePath` would make the store open the damaged
      // database itself.
      readHashCache(pathOf('folder_sync.db'), 'a');
    } catch (error) {
      // Errors are cloned like this on their way between threads. Name and message survive, but
      // extra properties such as an error code do not, so the damage must be recognised without
      // them.
      failure = structuredClone(error);
    }
    // An ordinary error that merely speaks of something malformed must not cost the user the
    // database.
    expect(store.replaceIfDamaged(new Error('A file is malformed.'))).toBe(false);
    expect(store.replaceIfDamaged(failure)).toBe(true);
    expect(readHashCache(store.databasePath, 'a').size).toBe(0);
    expect(damaged()).toHaveLength(1);
  });
});

test('a database of an earlier version gets the columns that it lacks', () => {
  // Made before the store first opens the database. `CREATE TABLE IF NOT EXISTS` then leaves this
  // table as it is, and only the added columns can make it complete.
  const earlier = new DatabaseSync(pathOf('folder_sync.db'));
  earlier.exec(`
    CREATE TABLE conflicts (
      profile_id TEXT NOT NULL, rel_path TEXT NOT NULL, local_md5 TEXT NOT NULL, remote_md5 TEXT,
      remote_device_id TEXT, remote_last_modified INTEGER, detected_at INTEGER NOT NULL,
      PRIMARY KEY (profile_id, rel_path)
    );
    INSERT INTO conflicts VALUES ('a', 'x', '1', NULL, NULL, 5, 7)`);
  earlier.close();
  // The row from before gets the default of the added `kind` column, and null for the ETag, which
  // has no default.
  const old: SyncConflict = {
    profileId: 'a',
    relPath: 'x',
    localMd5: '1',
    remoteMd5: null,
    remoteDeviceId: null,
    remoteLastModified: 5,
    remoteEtag: null,
    detectedAt: 7,
    kind: 'multi-device',
  };
  expect(store.conflicts.listConflictsForProfile('a')).toEqual([old]);
  const newer: SyncConflict = { ...old, remoteEtag: '"e"', detectedAt: 9, kind: 'remote-deleted' };
  const other = { ...old, relPath: 'y', detectedAt: 8 };
  // `newer` has the same profile and path as the old row and replaces it. The list runs from the
  // latest detection to the earliest, 9 before 8, and leaves out the conflict of "b".
  for (const conflict of [newer, other, { ...old, profileId: 'b' }]) store.conflicts.recordConflict(conflict);
  expect(reopened().conflicts.listConflictsForProfile('a')).toEqual([newer, other]);
  expect(store.conflicts.listConflictsForProfile('a', 1)).toEqual([newer]);
  expect(store.conflicts.countConflicts('a')).toEqual({ profileId: 'a', total: 2, remotelyDeleted: 1 });
  store.conflicts.clearConflict('a', 'x');
  store.conflicts.clearConflictsForProfile('b');
  expect(store.conflicts.listConflictsForProfile('a')).toEqual([other]);
  expect(store.conflicts.countConflicts('b').total).toBe(0);
});

test('parts that are to be thrown away stay until the server says that they are gone', () => {
  const record = (uploadId: string, createdAt: number, nextAttemptAt: number) => ({
    profileId: 'a',
    uploadId,
    bucket: 'films',
    s3Key: 'x',
    region: 'eu-west-1',
    attempts: 0,
    nextAttemptAt,
    lastError: 'cut off',
    createdAt,
    endpoint: 'aws',
    accountIdentifier: 'ada',
  });
  for (const each of [record('2', 2, 10), record('1', 1, 20), record('3', 3, 10)])
    store.pendingAborts.addPendingAbort(each);
  // The failure raises the attempts to 1 and moves the next one from 10 to 11. At time 10 only "2"
  // is therefore due, its own time included; "1" waits until 20.
  store.pendingAborts.recordAbortAttemptFailure('a', '3', 'no', 11);
  store.pendingAborts.removePendingAbort('a', 'unknown');
  expect(store.pendingAborts.getDuePendingAborts(10)).toEqual([record('2', 2, 10)]);
  store.pendingAborts.removePendingAbort('a', '2');
  // Listed by time of creation, not in the order in which they were added.
  expect(reopened().pendingAborts.listAllPendingAborts()).toEqual([
    record('1', 1, 20),
    { ...record('3', 3, 11), attempts: 1, lastError: 'no' },
  ]);

  // What this program does is under way; what an earlier one did is not.
  const [ended, underWay] = [record('4', 4, 20), record('5', Date.now(), 20)];
  for (const each of [ended, underWay]) store.pendingAborts.addPendingAbort({ ...each, lastError: null });
  // Neither of the two has an error yet. "4" was created long before this program started and is
  // due at once, although its next attempt is set for 20; "5" was created just now and is held
  // back.
  expect(store.pendingAborts.getDuePendingAborts(10)).toEqual([{ ...ended, lastError: null }]);
});

describe('history', () => {
  const file = { relPath: 'x', action: 'upload', status: 'done', bytes: 3, errorMessage: null } as const;
  const result = { ...noCounts, status: 'success', errorMessage: null } as const;

  test('has what a run and its files have come to', () => {
    // The clock stands still at 1000 until it is set to 4000, which gives the run its duration of
    // exactly 3000.
    vi.useFakeTimers({ now: 1000 });
    const id = store.history.recordSyncStart('a');
    store.history.recordSyncFileResults(id, 'a', [
      file,
      { ...file, relPath: 'y', status: 'error', errorMessage: 'no' },
    ]);
    vi.setSystemTime(4000);
    store.history.recordSyncFinish(id, { ...result, uploads: 1, bytesTransferred: 3 });
    // Finishing an unknown run must neither throw nor add a row: the list below has just two.
    store.history.recordSyncFinish(99, result);
    const cut = store.history.recordSyncStart('a');
    store.history.markStaleRunningHistoryAsInterrupted();
    expect(store.history.getSyncHistory('a')).toMatchObject([
      { id: cut, status: 'error', completedAt: 4000, errorMessage: 'Interrupted by app restart' },
      { id, startedAt: 1000, completedAt: 4000, durationMs: 3000, status: 'success', uploads: 1, deletes: 0 },
    ]);
    // The files of one run come in the order in which they were recorded; without a run the latest
    // come first, even though both have the same time here.
    const inOrder = store.history.getSyncFileHistory('a', id);
    expect(inOrder).toMatchObject([{ ...file, syncHistoryId: id, recordedAt: 1000 }, { relPath: 'y' }]);
    expect(store.history.getSyncFileHistory('a')).toEqual(inOrder.toReversed());
    // A limit of 0 is raised to 1.
    expect(store.history.getSyncFileHistory('a', id, 0)).toHaveLength(1);
    store.history.clearSyncHistoryForProfile('a');
    expect([store.history.getSyncHistory('a'), store.history.getSyncFileHistory('a')]).toEqual([[], []]);
  });

  test('keeps the last 100 runs of each profile, with their files', () => {
    const other = store.history.recordSyncStart('b');
    // Makes 101 runs, 0 to 100, one more than are kept. Run 0 goes together with its file, so the
    // oldest file left is "1". The limit of 1000 below makes sure that it is not the query that
    // stops at 100.
    for (let run = 0; run <= 100; run += 1) {
      const id = store.history.recordSyncStart('a');
      store.history.recordSyncFileResults(id, 'a', [{ ...file, relPath: `${run}` }]);
      store.history.recordSyncFinish(id, result);
    }
    expect(store.history.getSyncHistory('a', 1000)).toHaveLength(100);
    expect(
      store.history
        .getSyncFileHistory('a')
        .map(({ relPath }) => relPath)
        .at(-1),
    ).toBe('1');
    // The run of "b" is older than all of these, but each profile is counted by itself.
    expect(store.history.getSyncHistory('b')).toMatchObject([{ id: other }]);
  });
});

describe('the journal of uploads in parts', () => {
  const entry = (profileId: string, relPath: string): PendingUploadEntry => ({
    profileId,
    relPath,
    uploadId: 'u',
    bucket: 'films',
    s3Key: relPath,
    region: 'eu-west-1',
    totalBytes: 5,
    createdAt: '2027-01-01T00:00:00.000Z',
    endpoint: 'aws',
  });
  const path = () => pathOf('folder_sync_pending_uploads.json');

  test('is on the disk when a change returns, and drops damaged entries alone', async () => {
    const { pendingUploads } = store;
    // Profile and path of the first two both give "a1:b" when simply joined, yet they must stay
    // two entries. These changes are not awaited: once the last one returns, the file has to hold
    // them all.
    for (const each of [entry('a', '1:b'), entry('a1', ':b'), entry('a', 'x')])
      void pendingUploads.addPendingUpload(each);
    // The same profile and path again replaces the earlier upload and keeps its place.
    void pendingUploads.addPendingUpload({ ...entry('a', 'x'), uploadId: 'later' });
    await pendingUploads.removePendingUpload('a', 'unknown');
    const stored = JSON.parse(readFileSync(path(), 'utf8'));
    expect(Object.values(stored)).toEqual([
      entry('a', '1:b'),
      entry('a1', ':b'),
      { ...entry('a', 'x'), uploadId: 'later' },
    ]);
    // The wrong checksum costs only this entry; the rest of the journal is still read.
    writeFileSync(path(), JSON.stringify({ ...stored, bad: { ...entry('a', 'z'), sha256: 'no' } }));
    expect(
      reopened()
        .pendingUploads.getPendingUploads('a')
        .map(({ relPath }) => relPath),
    ).toEqual(['1:b', 'x']);
  });

  test('is as before when a change could not be written', async () => {
    await store.pendingUploads.addPendingUpload(entry('a', 'x'));
    mkdirSync(`${path()}.tmp`);
    // Unlike profiles, a change to the journal that cannot be written is rejected and undone in
    // memory: "y" is not added and "x" not removed.
    await expect(store.pendingUploads.addPendingUpload(entry('a', 'y'))).rejects.toThrow();
    await expect(store.pendingUploads.removePendingUpload('a', 'x')).rejects.toThrow();
    expect(store.pendingUploads.getPendingUploads()).toEqual([entry('a', 'x')]);
    rmSync(`${path()}.tmp`, { recursive: true });
  });
});
