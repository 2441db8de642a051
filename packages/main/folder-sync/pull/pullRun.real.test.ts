/*
 * Runs pulls and syncs of real folders on disk against an AWS endpoint made for tests, and checks
 * files, objects, conflicts and requests afterwards. A typical test prepares both sides with
 * `sync.write` and `put`, pulls, and compares what is left in each place. `aws.fault` makes chosen
 * requests fail, wait or run a step of the test in their midst, which is how races are brought
 * about reliably. Request lists are compared from a remembered position on, so that earlier
 * traffic does not count.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
} from 'node:fs';
import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

/**
 * One endpoint and one bucket serve the whole file. Tests that compare all objects rely on finding
 * none from another test.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put, remove } = testBucket(aws);
/**
 * How a sync ends that has nothing left to complain of.
 */
const inStep = { lastSyncStatus: 'success', lastSyncError: null };

/**
 * The cause is `asked`, so these pulls are recorded and announced even when they bring nothing.
 * Tests about silence call the engine with `automatic` instead.
 */
const pull = (sync: TestFolderSync, paths?: string[]) => sync.engine.pullProfile('photos', 'asked', paths);
const change = (sync: TestFolderSync, changes: Partial<FolderSyncProfile>) =>
  sync.store.profiles.updateProfile('photos', changes);
const filesOf = (sync: TestFolderSync) => sync.read();
const conflictsOf = (sync: TestFolderSync) =>
  sync.store.conflicts.listConflictsForProfile('photos').map(({ relPath, kind }) => `${relPath}: ${kind}`);

/** The requests since a moment, in their order. */
function requestsOf(begun: number): string[] {
  // Requests without a key, such as listings, appear as the bare operation.
  return aws
    .requests()
    .slice(begun)
    .map(({ operation, key }) => (key ? `${operation} ${key}` : operation!));
}

test.each(places)(
  'brings what is new at %s, and then asks for nothing but the list',
  async (_place, endpoint) => {
    using sync = new TestFolderSync(aws.credentials, endpoint);
    await put('copy/deep/new', 'from elsewhere');
    await put('copy/large', 'x'.repeat(9 * 1024 ** 2));
    await put('copy/empty/', '');
    // Begins with `copy`, but not with `copy/`: a prefix without its slash would bring this one,
    // too.
    await put('copyright', 'of somebody else');
    // The three are two files and the object `copy/empty/`, which stands for a folder. `read` does
    // not show empty folders, hence the separate look at the disk.
    expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 3, skipped: 0, totalRemote: 3 });
    expect(Object.keys(filesOf(sync))).toEqual(['deep/new', 'large']);
    expect(statSync(`${sync.folder}/empty`).isDirectory()).toBe(true);
    expect(sync.store.history.getSyncHistory('photos')).toMatchObject([{ status: 'success', downloads: 3 }]);

    const begun = aws.requests().length;
    // Drops what the first pull has told, so that the next checks see the automatic pull alone.
    sync.events.length = 0;
    expect(await sync.engine.pullProfile('photos', 'automatic')).toMatchObject({ ok: true, skipped: 3 });
    expect(sync.events).toEqual([]);
    expect(sync.notices).toEqual([]);
    await sync.engine.syncProfile('photos', 'automatic');
    // One listing for the pull and one for the sync. A further request would mean that known files
    // are read or asked about again.
    expect(requestsOf(begun)).toEqual(['ListObjectsV2', 'ListObjectsV2']);

    sync.write({ 'deep/new': 'edited here' });
    rmSync(`${sync.folder}/large`);
    rmSync(`${sync.folder}/empty`, { recursive: true });
    // An edit made after the pull goes up, and deletions are mirrored. This works only if the pull
    // has noted what it brought; otherwise the sync could not tell a deleted file from a new
    // object.
    expect(await sync.sync()).toEqual(inStep);
    expect(await objects()).toEqual({ 'copy/deep/new': 'edited here', copyright: 'of somebody else' });
  },
);

test('a change on one side is no conflict, and one on both is', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const names = [
    'here',
    'there',
    'both',
    'alike',
    'deleted here',
    'deleted there',
    'deleted on both',
    'edited, deleted',
  ];
  sync.write(Object.fromEntries(names.map((name) => [name, 'old'])));
  expect(await sync.sync()).toEqual(inStep);
  // `alike` gets the same content on both sides below, so both have changed and yet nothing is
  // left to decide.
  sync.write({ here: 'of mine', both: 'of mine', alike: 'the same' });
  for (const name of ['deleted here', 'deleted on both', 'edited, deleted']) rmSync(`${sync.folder}/${name}`);
  for (const name of ['there', 'both', 'edited, deleted']) await put(`copy/${name}`, 'of others');
  await put('copy/alike', 'the same');
  for (const name of ['deleted there', 'deleted on both']) await remove(`copy/${name}`);

  // The second pull finds the same situation and must come to the same answer: conflicts neither
  // pile up nor vanish through repetition.
  for (const _again of [1, 2]) {
    expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 3 });
    expect(conflictsOf(sync).sort()).toEqual([
      'both: multi-device',
      'deleted there: remote-deleted',
      'edited, deleted: multi-device',
    ]);
    // `deleted on both` is missing here and among the conflicts, since nobody can miss it.
    // `edited, deleted` does not come back while its conflict is open.
    expect(filesOf(sync)).toEqual({
      alike: 'the same',
      both: 'of mine',
      'deleted there': 'old',
      here: 'of mine',
      there: 'of others',
    });
  }
  // The sync sends `here`, but leaves `both` as others have written it: a file in conflict does
  // not overwrite its object.
  await sync.sync();
  expect(await objects()).toMatchObject({ 'copy/here': 'of mine', 'copy/both': 'of others' });
  // Somebody gives way elsewhere.
  await put('copy/both', 'of mine');
  // The object is back with the content that the file still has, so this conflict ends without the
  // user, as does that of `both`.
  await put('copy/deleted there', 'old');
  expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 1 });
  expect(conflictsOf(sync)).toEqual(['edited, deleted: multi-device']);
});

test('what is deleted here comes back unless deletions are mirrored', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ file: 'file', 'folder/file': 'file' });
  await put('copy/empty/', '');
  await sync.sync();
  await pull(sync);
  for (const name of ['file', 'empty']) rmSync(`${sync.folder}/${name}`, { recursive: true });
  // The test profile mirrors deletions, so a missing file is a deletion still to be sent, not
  // something to fetch.
  expect(await pull(sync)).toMatchObject({ downloaded: 0, conflicts: 0 });
  expect(existsSync(`${sync.folder}/empty`)).toBe(false);
  change(sync, { deleteRemoteOnLocalDelete: false });
  // The file and the empty folder count as one each. `folder/file` was not deleted and is not
  // brought again.
  expect(await pull(sync)).toMatchObject({ downloaded: 2 });
  expect(filesOf(sync)).toEqual({ file: 'file', 'folder/file': 'file' });
});

test('a file that is edited while its newer version arrives keeps the edit', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ edited: 'old', deleted: 'old' });
  await sync.sync();
  for (const name of ['edited', 'deleted', 'new']) await put(`copy/${name}`, 'from elsewhere');
  // The file disappears while its newer version is on the way. The earlier comparison no longer
  // holds then, so the pull has to look again before it puts the new version in place.
  aws.fault(
    { operation: 'GetObject', key: 'copy/deleted' },
    { meanwhile: () => rmSync(`${sync.folder}/deleted`) },
  );
  for (const name of ['edited', 'new'])
    aws.fault(
      { operation: 'GetObject', key: `copy/${name}` },
      { meanwhile: () => sync.write({ [name]: 'mine' }) },
    );
  // The three races end as conflicts, not failures, and the local state wins each time: two edits
  // stay, and the deleted file stays away.
  expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 3, failed: 0 });
  expect(filesOf(sync)).toEqual({ edited: 'mine', new: 'mine' });
  // Apart from the folder `.mirelo-sync`, nothing but the user's files may be left, so what was
  // received in vain is gone, too.
  expect(readdirSync(sync.folder).sort()).toEqual(['.mirelo-sync', 'edited', 'new']);
});

test('no file arrives beside one that has come meanwhile and is spelled in another Unicode form', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // The same letter as one code point and as a letter with a combining accent. The strings differ,
  // though they look alike.
  const [composed, decomposed] = ['é', 'é'.normalize('NFD')];
  await put(`copy/${composed}`, 'from elsewhere');
  const meanwhile = () => sync.write({ [decomposed]: 'mine' });
  aws.fault({ operation: 'GetObject', key: `copy/${composed}` }, { meanwhile });
  expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 1, failed: 0 });
  expect(filesOf(sync)).toEqual({ [decomposed]: 'mine' });
});

test('an event for one file lists that file alone, and each path hears what has become of it', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // `a.bak` and `bc` share their beginnings with the selected `a` and `b`, but are not selected
  // themselves.
  for (const name of ['a', 'a.bak', 'b/c', 'b/d', 'bc']) await put(`copy/${name}`, name);
  const begun = aws.requests().length;
  expect(await pull(sync, ['a'])).toMatchObject({
    ok: true,
    downloaded: 1,
    pathOutcomes: { a: 'succeeded' },
  });
  // The listing by prefix also returns `a.bak`. That no second `GetObject` follows shows that the
  // selection is applied to the answer as well.
  expect(requestsOf(begun)).toEqual(['ListObjectsV2', 'GetObject copy/a']);
  expect(aws.requests({ operation: 'ListObjectsV2' }).at(-1)!.query.prefix).toBe('copy/a');
  // `fault` answers with a function that lifts the fault again.
  const allow = aws.fault({ operation: 'GetObject', key: 'copy/b/c' }, { status: 403, code: 'AccessDenied' });
  // Outcomes are kept under the paths as they were given: `/b/` and `b\d` keep their spelling,
  // although the file arrives as `b/d`. A folder fails if one file in it does, and `gone` succeeds
  // because there is nothing to bring.
  expect(await pull(sync, ['/b/', '..', 'b\\d', 'gone'])).toMatchObject({
    downloaded: 1,
    failed: 1,
    pathOutcomes: {
      '/b/': 'transient-failure',
      '..': 'permanent-failure',
      'b\\d': 'succeeded',
      gone: 'succeeded',
    },
  });
  allow();
  expect(Object.keys(filesOf(sync))).toEqual(['a', 'b/d']);
  await remove('copy/a');
  await remove('copy/b/d');
  // Both objects are gone, but only `a` is selected. `b/d` must not be taken for deleted just
  // because this pull did not list it.
  expect(await pull(sync, ['a'])).toMatchObject({ conflicts: 1 });
  expect(conflictsOf(sync)).toEqual(['a: remote-deleted']);
});

test('nothing is written outside the folder, nor through a link', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const outside = join(sync.home, 'outside');
  for (const path of [outside, `${sync.folder}/inner`]) mkdirSync(path);
  symlinkSync(outside, `${sync.folder}/out`);
  symlinkSync(`${sync.folder}/inner`, `${sync.folder}/in`);
  // Two names that are no proper relative paths, two that lead through links, and one plain name
  // that must arrive in spite of the others.
  for (const name of ['../outside/a', 'x//y', 'out/b', 'in/c', 'plain']) await put(`copy/${name}`, name);
  expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 1, failed: 4 });
  expect(filesOf(sync)).toEqual({ plain: 'plain' });
  // Now `in/c` may pass, as its link stays inside the folder, and it lands in `inner`. `out/b`
  // still fails, because that link leads outside.
  change(sync, { symlinkPolicy: 'follow-internal' });
  expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 1, failed: 3 });
  expect(filesOf(sync)).toMatchObject({ 'inner/c': 'in/c', plain: 'plain' });
  expect(readdirSync(outside)).toEqual([]);
});

test('a file keeps its rights, or gets those that it had elsewhere', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // The mode is octal and includes the file type: of `100640`, the mask `0o777` leaves `0o640`.
  const Metadata = { 'local-mtime': '2020-01-02T03:04:05.678Z', 'posix-mode': '100640' };
  sync.write({ a: 'old' });
  chmodSync(`${sync.folder}/a`, 0o600);
  await sync.sync();
  await put('copy/a', 'new', { Metadata });
  await pull(sync);
  // Without `preserveFileMetadata` the noted mode is ignored, and the replaced file keeps the
  // `0o600` it had here.
  expect(statSync(`${sync.folder}/a`).mode & 0o777).toBe(0o600);
  change(sync, { preserveFileMetadata: true });
  await put('copy/a', 'newer', { Metadata });
  await pull(sync);
  const { mode, mtime } = statSync(`${sync.folder}/a`);
  expect({ mode: mode & 0o777, mtime: mtime.toISOString() }).toEqual({
    mode: 0o640,
    mtime: Metadata['local-mtime'],
  });
  const begun = aws.requests().length;
  await sync.sync();
  // Setting mode and time changes what the disk tells of the file. The pull must note the state
  // after that, or the sync would send the file back.
  expect(requestsOf(begun)).toEqual(['ListObjectsV2']);
  // The object put next carries no metadata, so the file's own mode has to survive, and a
  // read-only file must still be replaceable.
  chmodSync(`${sync.folder}/a`, 0o444);
  await put('copy/a', 'by a program that notes no rights');
  await pull(sync);
  expect(statSync(`${sync.folder}/a`).mode & 0o777).toBe(0o444);
});

test('names of another Unicode form keep their objects', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const [composed, decomposed] = ['é', 'é'.normalize('NFD')];
  sync.write({ kept: 'kept' });
  await put(`copy/${decomposed}`, 'old');
  await put(`copy/two ${decomposed}`, 'of a computer that spells otherwise');
  await put(`copy/two ${composed}`, 'ours');
  // The first object arrives under the composed name. Of the two spellings of `two é`, one can
  // have that name, and it is the one spelled just so; the other counts as failed.
  expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 2, failed: 1 });
  expect(filesOf(sync)).toEqual({ kept: 'kept', [composed]: 'old', [`two ${composed}`]: 'ours' });
  sync.write({ [composed]: 'edited' });
  rmSync(`${sync.folder}/two ${composed}`);
  await sync.sync();
  // The edit goes to the decomposed key from which the file came, instead of creating a second
  // object. Deleting `two é` removes its own object and spares the other spelling.
  expect(await objects()).toEqual({
    'copy/kept': 'kept',
    [`copy/${decomposed}`]: 'edited',
    [`copy/two ${decomposed}`]: 'of a computer that spells otherwise',
  });
  rmSync(`${sync.folder}/${composed}`);
  await sync.sync();
  expect(Object.keys(await objects())).toEqual(['copy/kept', `copy/two ${decomposed}`]);
});

test.runIf(canMakeDrives)('a drive that does not tell letter case keeps the file that it has', async () => {
  using sync = new TestFolderSync(aws.credentials);
  using drive = new ExfatDrive(sync.home);
  change(sync, { localPath: drive.path });
  await put('copy/Notes', 'first');
  await put('copy/notes', 'second');
  // Both names mean one file on such a drive. `notes` is skipped, for bringing it would overwrite
  // `Notes`.
  expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 1, skipped: 1 });
  expect(readFileSync(`${drive.path}/Notes`, 'utf8')).toBe('first');
  // Renamed on another computer.
  await remove('copy/Notes');
  // `Notes` is gone from the bucket, yet its file also stands for `notes`, so it must neither be
  // deleted nor reported as a conflict.
  expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 0 });
  expect(readFileSync(`${drive.path}/notes`, 'utf8')).toBe('first');
});

test('an archived object is told once, and the rest goes on', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await put('copy/archived', 'cold', { StorageClass: 'GLACIER' });
  await put('copy/warm', 'warm');
  for (const _again of [1, 2]) await sync.engine.pullProfile('photos', 'automatic');
  expect(filesOf(sync)).toEqual({ warm: 'warm' });
  const told = sync.toldPullProblems;
  // One message for two pulls: the second finds the same reason for the same path, so the list of
  // problems has not changed.
  expect(told).toEqual([[expect.stringContaining('“archived”')]]);
  // The listing already tells the storage class, so the pull does not even ask for the content.
  expect(aws.requests({ operation: 'GetObject', key: 'copy/archived' })).toEqual([]);

  // A file that cannot be brought is known until a pull brings it, or the object is gone.
  await remove('copy/archived');
  // This pull does not cover `archived` and so says nothing about it: the problem stays, although
  // the object is gone.
  await sync.engine.pullProfile('photos', 'automatic', ['warm']);
  expect(sync.toldPullProblems).toEqual(told);
  await sync.engine.pullProfile('photos', 'automatic', ['archived']);
  // The empty list tells the window that nothing is wrong any more.
  expect(sync.toldPullProblems).toEqual([...told, []]);
});

test('a pull that fails as a whole is told once, until one ends well', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const heal = aws.fault({ operation: 'ListObjectsV2' }, { status: 403, code: 'AccessDenied' });
  for (const _again of [1, 2]) await sync.engine.pullProfile('photos', 'automatic');
  const told = [[expect.stringContaining('ListObjectsV2 failed')]];
  expect(sync.toldPullProblems).toEqual(told);
  const { pullProblems } = sync.engine.getSyncState();
  // The state can also be asked for, so a window that opens later learns of the problem without a
  // new message.
  expect(pullProblems).toEqual([{ profileId: 'photos', problems: told[0] }]);
  heal();
  expect(await pull(sync)).toMatchObject({ ok: true });
  expect(sync.toldPullProblems).toEqual([...told, []]);
});

test('a pull that is stopped keeps what has arrived, and leaves no part of a file', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await put('copy/a', 'quick');
  // Large files come last.
  await put('copy/b', 'slow '.repeat(2 * 1024 ** 2));
  // Holds the large file back long enough for the pull to be stopped in the middle of it.
  const end = aws.fault({ operation: 'GetObject', key: 'copy/b' }, { delay: 60_000 });
  const pulled = pull(sync);
  await expect.poll(() => filesOf(sync)).toMatchObject({ a: 'quick' });
  // A second pull is turned away at once; it neither waits nor disturbs the first.
  await expect(pull(sync)).resolves.toMatchObject({
    error: 'A pull is already in progress for this profile.',
  });
  await sync.engine.stopSync('photos', 'cancel');
  expect(await pulled).toMatchObject({ ok: false, error: 'Pull canceled by user', downloaded: 1 });
  end();
  expect(readdirSync(sync.folder)).toEqual(['.mirelo-sync', 'a']);
  // `a` was noted although the pull did not end well, so it is skipped and just `b` is fetched.
  expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 1, skipped: 1 });
  expect(await head('copy/a')).toMatchObject({ ContentLength: 5 });
});

test('a pull does not wait for a large file that is being sent', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const held = Promise.withResolvers<void>();
  // The part hangs until `held` is resolved, so the upload is surely unfinished while the pull
  // runs.
  aws.fault({ operation: 'UploadPart' }, { delay: held.promise });
  sync.write({ film: 'x'.repeat(9 * 1024 ** 2), small: 'small' });
  const synced = sync.sync();
  await expect.poll(() => aws.requests('UploadPart').length).toBe(1);
  // The sync is not over, but the profile already counts as free. Pulling before that could be
  // refused.
  await expect.poll(() => sync.engine.isBusy('photos')).toBe(false);
  await put('copy/new', 'from elsewhere');
  expect(await pull(sync)).toMatchObject({ ok: true, downloaded: 1, conflicts: 0 });
  held.resolve();
  expect(await synced).toEqual(inStep);
  expect(Object.keys(await objects())).toEqual(['copy/', 'copy/film', 'copy/new', 'copy/small']);
});

test('what another computer renames has its new name here, too, unless it was edited', async () => {
  using here = new TestFolderSync(aws.credentials);
  using there = new TestFolderSync(aws.credentials, undefined, { machineId: 'laptop' });
  const names = ['old/a', 'old/b', 'old/deep/c', 'edited', 'deleted', 'twin 1', 'twin 2'];
  // Content equals name, so files differ by their MD5. The twins share theirs, and what their
  // objects tell of former names must decide between them.
  here.write(Object.fromEntries(names.map((name) => [name, name.startsWith('twin') ? 'twin' : name])));
  await here.sync();
  await pull(there);
  renameSync(`${there.folder}/old`, `${there.folder}/new`);
  for (const name of ['edited', 'twin 1'])
    renameSync(`${there.folder}/${name}`, `${there.folder}/${name} now`);
  rmSync(`${there.folder}/deleted`);
  expect(await there.sync()).toEqual(inStep);
  here.write({ edited: 'mine' });

  // Three files from `old`, `edited now` and `twin 1 now` arrive. `deleted` has no new place, and
  // `edited` no longer has the content that was renamed, so both are left to the user.
  expect(await pull(here)).toMatchObject({ ok: true, downloaded: 5, conflicts: 2 });
  expect(conflictsOf(here).sort()).toEqual(['deleted: remote-deleted', 'edited: remote-deleted']);
  expect(here.read()).toEqual({ ...there.read(), deleted: 'deleted', edited: 'mine' });
  // No empty folder stays, which the next push would bring back to the other computer.
  expect(readdirSync(here.folder)).not.toContain('old');
  await here.sync();
  expect(Object.keys(await objects()).filter((key) => key.startsWith('copy/old'))).toEqual([]);
});

test('a link that another computer renames takes along nothing that it leads to', async () => {
  using here = new TestFolderSync(aws.credentials);
  using there = new TestFolderSync(aws.credentials, undefined, { machineId: 'laptop' });
  change(here, { symlinkPolicy: 'follow-internal' });
  here.write({ file: 'file', 'old/page': 'page' });
  // The link is followed and sent as an object with the content of `file`, so the other computer
  // gets an ordinary file.
  symlinkSync('file', `${here.folder}/link`);
  await here.sync();
  await pull(there);
  renameSync(`${there.folder}/link`, `${there.folder}/renamed`);
  renameSync(`${there.folder}/old/page`, `${there.folder}/moved`);
  await there.sync();
  const linkFolder = () => {
    renameSync(`${here.folder}/old`, `${here.folder}/kept`);
    symlinkSync('kept', `${here.folder}/old`);
  };
  // Once only: on a second run `old` would be a link already, and renaming it onto the folder
  // `kept` would fail.
  aws.fault('GetObject', { times: 1, meanwhile: linkFolder });
  expect(await pull(here)).toMatchObject({ ok: true, downloaded: 2, conflicts: 1 });
  // The link itself goes, while `file`, to which it leads, stays. `old/page` now leads through a
  // link to `kept/page`, which must not be removed by way of the old path.
  expect(readdirSync(here.folder)).not.toContain('link');
  expect(here.read()).toMatchObject({ file: 'file', 'kept/page': 'page' });
  await here.sync();
  expect(await objects()).toMatchObject({ 'copy/file': 'file', 'copy/kept/page': 'page' });
});

test('what has taken the place of a file stays, and does not count as a deletion', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ 'plan/page': 'mine' });
  await put('copy/plan', 'of others');
  expect(await pull(sync)).toMatchObject({ ok: true, conflicts: 1 });
  expect(sync.read()).toEqual({ 'plan/page': 'mine' });
  const [conflict] = sync.store.conflicts.listConflictsForProfile('photos');
  // A folder stands where the object's file would go, so there is no content to hash, and the
  // conflict carries `unknown` instead of an MD5.
  expect(conflict).toMatchObject({ relPath: 'plan', kind: 'multi-device', localMd5: 'unknown' });
});
