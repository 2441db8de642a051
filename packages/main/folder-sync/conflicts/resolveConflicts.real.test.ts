/*
 * Resolves conflicts through the same steps as a user would, with real folders and a test bucket,
 * and compares files, objects and history afterwards. `makeConflicts` leaves files that read
 * "ours" beside objects that read "theirs"; `resolve` then decides one of them and
 * `resolveTogether` several. Much rests on one rule: a refused decision records the conflict as it
 * is by now, so the same decision can succeed when it is repeated. Some tests therefore make a
 * first decision just to have it refused.
 */
import { chmodSync, mkdirSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import type { ConflictChoice } from '@corvane/bridge/folder-sync/conflicts.ts';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { filesOf, makeConflicts, resolve, resolveTogether, seenConflictOf } from './testConflicts.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const bucket = testBucket(aws);
const { head, objects, places, put, remove } = bucket;
const inStep = { lastSyncStatus: 'success', lastSyncError: null };
/**
 * In milliseconds. Uploads happen in a run that follows the answer, so their outcome has to be
 * waited for.
 */
const patience = 10_000;
/**
 * Matches what `keepBothRelativePath` inserts, such as `.local-2026-03-04T05-06-07-089Z`, because
 * the moment differs with each run of the test.
 */
const stamp = /\.local-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z/;

test.each(places)('either side of a conflict can win at %s, or both', async (_place, endpoint) => {
  using sync = new TestFolderSync(aws.credentials, endpoint);
  await makeConflicts(sync, bucket, ['a', 'b.txt', 'c']);
  expect(sync.profile.lastSyncError).toBe('3 file(s) in conflict (waiting on user)');

  expect(await resolve(sync, 'remote')).toEqual({ ok: true });
  expect(sync.profile.lastSyncError).toBe('2 file(s) in conflict (waiting on user)');
  const { keptLocalPath = '', ...outcome } = await resolve(sync, 'both', 'b.txt');
  expect(outcome).toEqual({ ok: true });
  expect(keptLocalPath.replace(stamp, '…')).toBe('b….txt');
  const files = { a: 'theirs, a', 'b.txt': 'theirs, b.txt', [keptLocalPath]: 'ours, b.txt', c: 'ours, c' };
  expect(filesOf(sync)).toEqual(files);
  expect(await resolve(sync, 'local', 'c')).toEqual({ ok: true });
  // Which refusal comes depends on timing: the conflict is cleared already, but the run that sends
  // the file may be holding the profile.
  expect(await resolve(sync, 'local', 'c')).toEqual({
    ok: false,
    error: expect.stringMatching(/^(Conflict no longer exists; refresh|A sync is in progress)/),
  });
  await vi.waitFor(() => expect(sync.profile).toMatchObject(inStep), patience);
  // The kept copy has to reach the bucket as well, since keeping both leaves it to the next run as
  // a new file.
  const copies = Object.entries(files).map(([name, content]) => [`copy/${name}`, content]);
  expect(await objects()).toEqual({ 'copy/': '', ...Object.fromEntries(copies) });
  const downloads = sync.store.history
    .getSyncFileHistory('photos')
    .flatMap(({ action, relPath }) => (action === 'download' ? relPath : []));
  // The latest comes first. `c` is missing because its local side won and nothing was downloaded
  // for it.
  expect(downloads).toEqual(['b.txt', 'a']);
});

test('what changed after the user looked is to be looked at again, on either side', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  for (const choice of ['remote', 'both'] as const) {
    // Each turn needs a newer object, because the refusal before it has recorded the revision that
    // it found.
    await put('copy/a', `theirs, newer than ${choice}`);
    expect(await resolve(sync, choice)).toEqual({
      ok: false,
      error: 'The remote object changed after this conflict was detected; refresh before resolving it',
    });
    expect(filesOf(sync)).toEqual({ a: 'ours, a' });
  }
  // The object is as last recorded by now, so only the local side can be the reason for the next
  // refusal.
  sync.write({ a: 'ours, newer' });
  expect(await resolve(sync, 'remote')).toEqual({
    ok: false,
    error: 'The local file changed after this conflict was detected; refresh before resolving it',
  });
  // The refusal has recorded the new local content, which is why the preview shows it and the
  // repeated decision goes through.
  expect(await sync.api.folderSyncPreviewConflict('photos', 'a')).toMatchObject({
    localText: 'ours, newer',
    remoteText: 'theirs, newer than both',
  });
  expect(await resolve(sync, 'remote')).toEqual({ ok: true });
  expect(filesOf(sync)).toEqual({ a: 'theirs, newer than both' });
});

test('a decision holds for the conflict that the user has seen, and for no other one of the file', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket, ['a', 'b']);
  for (const name of ['a', 'b']) await remove(`copy/${name}`);
  await sync.engine.pullProfile('photos', 'asked');
  // Held back as what the user saw, while the objects come back and the store learns of the newer
  // conflicts.
  const deleted = ['a', 'b'].map((name) => seenConflictOf(sync, name));
  expect(deleted).toMatchObject(Array(2).fill({ kind: 'remote-deleted' }));
  for (const name of ['a', 'b']) await put(`copy/${name}`, 'of a colleague');
  await sync.engine.pullProfile('photos', 'asked');
  const remoteChange = expect.stringMatching(/^The remote object changed/);
  // Keeping the local side of a deleted object would be harmless in itself, but here it would be
  // applied to a colleague's new object.
  expect(await resolve(sync, 'local', 'a', deleted[0])).toEqual({ ok: false, error: remoteChange });
  expect(await resolveTogether(sync, 'local', ['a', 'b'], deleted)).toMatchObject({
    resolved: 0,
    failed: [{ error: remoteChange }, { error: remoteChange }],
  });

  // Taken before the edit. The sync below records the newer local file, so a comparison with the
  // store alone would find nothing changed.
  const seen = seenConflictOf(sync);
  sync.write({ a: 'ours, newer' });
  await sync.sync();
  const localChange = expect.stringMatching(/^The local file changed/);
  expect(await resolve(sync, 'remote', 'a', seen)).toEqual({ ok: false, error: localChange });
  expect(filesOf(sync)).toEqual({ a: 'ours, newer', b: 'ours, b' });
  expect(await objects()).toMatchObject({ 'copy/a': 'of a colleague', 'copy/b': 'of a colleague' });
});

test('a file that was written anew after its deletion does not give way unseen', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ a: 'old', kept: 'kept' });
  await sync.sync();
  // The conflict is recorded while there is no local file, so it knows no MD5 for one. The file
  // written afterwards has an MD5 that nobody has agreed to lose.
  rmSync(`${sync.folder}/a`);
  await put('copy/a', 'theirs');
  await sync.engine.pullProfile('photos', 'asked');
  sync.write({ a: 'ours' });
  expect(await resolve(sync, 'remote')).toMatchObject({ ok: false });
  expect(filesOf(sync)).toMatchObject({ a: 'ours' });
  // The refusal has recorded the new file, so the user now decides with knowledge of it.
  expect(await resolve(sync, 'remote')).toEqual({ ok: true });
  expect(filesOf(sync)).toMatchObject({ a: 'theirs' });
});

test('a local file that wins replaces no revision that the user has not seen', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  await put('copy/a', 'theirs, newer');
  // Keeping the local side does not look at the object when the file exists. It is the following
  // run that finds the newer revision and reports a conflict again instead of overwriting it.
  await resolve(sync, 'local');
  await vi.waitFor(() => expect(sync.profile.lastSyncError).toMatch(/^1 file\(s\) in conflict/), patience);
  expect(await objects()).toMatchObject({ 'copy/a': 'theirs, newer' });
});

test.each<ConflictChoice>(['remote', 'both'])(
  'what the user writes while the object arrives stays: keep %s',
  async (choice) => {
    using sync = new TestFolderSync(aws.credentials);
    await makeConflicts(sync, bucket);
    // The write falls between the check of both sides and the end of the download, so only a
    // further check before the replacement can notice it.
    aws.fault('GetObject', { times: 1, meanwhile: () => sync.write({ a: 'ours, just written' }) });
    expect(await resolve(sync, choice)).toEqual({
      ok: false,
      error: 'The local file changed while the remote version was downloading; it was left unchanged',
    });
    // No copy is left after keeping both either: a second name for the same file shows the new
    // content too, so it can be removed without loss.
    expect(filesOf(sync)).toEqual({ a: 'ours, just written' });
    // An editor that writes a new file and lets it take the place of the old one.
    const saveAnew = () => {
      rmSync(`${sync.folder}/a`);
      writeFileSync(`${sync.folder}/a`, 'ours, written anew');
    };
    // Meant to be refused: it records the content just written, so that the next decision gets as
    // far as the download.
    await resolve(sync, 'remote');
    aws.fault('GetObject', { times: 1, meanwhile: saveAnew });
    const { ok, keptLocalPath } = await resolve(sync, choice);
    expect(ok).toBe(false);
    // The file at `a` is a different one now, so the second name may be the last hold on the
    // earlier content. It stays, and the failed answer names it.
    expect(filesOf(sync)).toEqual({
      a: 'ours, written anew',
      ...(keptLocalPath && { [keptLocalPath]: 'ours, just written' }),
    });
    expect(keptLocalPath !== undefined).toBe(choice === 'both');
  },
);

test('a program that was killed after the file had arrived has left nothing to decide', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  // The same state as after an arrival that was never noted: equal content on both sides, and a
  // conflict still on record.
  sync.write({ a: 'theirs, a' });
  // Equal MD5s end the conflict before a second name is made or the object is fetched.
  expect(await resolve(sync, 'both')).toEqual({ ok: true });
  expect(filesOf(sync)).toEqual({ a: 'theirs, a' });
  expect(aws.requests('GetObject')).toEqual([]);
  expect(await sync.sync()).toEqual(inStep);
});

test('who decides one conflict right after the other is refused none', async () => {
  using sync = new TestFolderSync(aws.credentials);
  const names = ['a', 'b', 'c', 'd'];
  await makeConflicts(sync, bucket, names);
  const choices = ['remote', 'both', 'remote', 'both'] as const;
  // All four are asked for at once, yet each needs the profile to itself, so they have to take
  // turns instead of being answered as busy.
  const answers = await Promise.all(names.map((name, index) => resolve(sync, choices[index]!, name)));
  expect(answers.map(({ ok }) => ok)).toEqual([true, true, true, true]);
});

test('of many conflicts each is resolved by itself, and one run follows', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket, ['a', 'b', 'c']);
  const bulk = (relPaths: string[], choice: ConflictChoice = 'local') =>
    resolveTogether(sync, choice, relPaths);
  // A batch that is refused as a whole has one failure with an empty path, unlike the failure of a
  // single file.
  const refused = (error: string) => ({ ok: false, resolved: 0, failed: [{ relPath: '', error }] });
  for (const relPaths of [[], Array(501).fill('a')])
    expect(await bulk(relPaths)).toEqual(refused('Select between 1 and 500 conflicts'));
  expect(await bulk(['a'], 'all' as never)).toEqual(refused('Unknown resolution choice: all'));
  // Two paths with only one conflict seen: the batch is refused before either is resolved.
  const unseen = await resolveTogether(sync, 'local', ['a', 'b'], [seenConflictOf(sync)]);
  expect(unseen).toEqual(refused('A decision must say which conflict was seen'));

  // The repeated `a` counts once, and the unknown path fails without holding up the other two.
  expect(await bulk(['a', 'b', 'a', 'gone'])).toEqual({
    ok: false,
    resolved: 2,
    failed: [{ relPath: 'gone', error: 'Conflict no longer exists; refresh and try again' }],
  });
  await vi.waitFor(async () => expect(await objects()).toMatchObject({ 'copy/b': 'ours, b' }), patience);
  await vi.waitFor(() => expect(sync.engine.isPending('photos')).toBe(false), patience);
  expect(await objects()).toMatchObject({ 'copy/a': 'ours, a', 'copy/c': 'theirs, c' });
  // Keeping a local file neither downloads nor deletes, so those actions finish no record of their
  // own. The uploads of `a` and `b` share a single run.
  expect(sync.store.history.getSyncHistory('photos')).toHaveLength(3);
});

test.each<[string, (sync: TestFolderSync) => void]>([
  ['A folder has taken the place', ({ folder }) => mkdirSync(`${folder}/a`)],
  ['Unsafe conflict path: a link is in its place', ({ home, folder }) => symlinkSync(home, `${folder}/a`)],
  ['Folder not found', ({ folder }) => rmSync(folder, { recursive: true })],
])('an object goes to no other place: %s', async (reason, change) => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  // Makes room for what each case puts there, or takes away, before the decision.
  rmSync(`${sync.folder}/a`);
  change(sync);
  expect(await resolve(sync, 'remote')).toEqual({ ok: false, error: expect.stringContaining(reason) });
  const { conflicts } = sync.store;
  // A path that leads out of the profile's folder must be refused even when it comes from the
  // store.
  conflicts.recordConflict({ ...conflicts.getConflict('photos', 'a')!, relPath: '../data/settings' });
  for (const choice of ['remote', 'both'] as const)
    expect(await resolve(sync, choice, '../data/settings')).toMatchObject({ ok: false });
  // Both conflicts are still there, as a refusal settles nothing.
  expect(conflicts.countConflicts('photos').total).toBe(2);
});

test('whatever keeps the object from arriving leaves all as it was', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  const stop = () => void sync.engine.stopSync('photos', 'cancel');
  // Stops the action while the object is on its way, when the second name for the local file
  // exists already.
  aws.fault('GetObject', { times: 1, meanwhile: stop, delay: 100 });
  expect(await resolve(sync, 'both')).toEqual({ ok: false, error: 'This was stopped.' });
  await put('copy/a', 'theirs', { StorageClass: 'GLACIER' });
  // Refused because the object is new to the record. Only the repeated decision gets as far as the
  // check for an archive.
  await resolve(sync, 'remote');
  expect(await resolve(sync, 'remote')).toEqual({
    ok: false,
    error: 'The S3 version is in an archive. Restore it there first, then try again.',
  });
  expect(filesOf(sync)).toEqual({ a: 'ours, a' });
  // No folder stays noted as one in which a file is still arriving.
  expect(sync.store.receivingFolders.list('photos')).toEqual([]);
});

test('an object of which a listing has told only the time is known again', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  await put('copy/a', 'theirs', { Metadata: { 'content-md5': '0'.repeat(32) } });
  const { LastModified } = await head('copy/a');
  const [conflict] = sync.store.conflicts.listConflictsForProfile('photos');
  // HTTP dates have whole seconds, whereas the recorded time may be finer. The 123 milliseconds
  // must not make the object look like another revision, although no ETag is there to compare.
  const remoteLastModified = LastModified!.getTime() + 123;
  sync.store.conflicts.recordConflict({
    ...conflict!,
    remoteEtag: null,
    remoteMd5: null,
    remoteLastModified,
  });
  expect(await resolve(sync, 'remote')).toEqual({ ok: true });
});

test('the new file has the rights of the old one', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await makeConflicts(sync, bucket);
  // Read-only, and unlike the usual rights of a new file, so they can only come from the old one.
  chmodSync(`${sync.folder}/a`, 0o440);
  await resolve(sync, 'remote');
  expect(statSync(`${sync.folder}/a`).mode & 0o777).toBe(0o440);
});

test.skipIf(!canMakeDrives)('both sides are kept on a drive that knows no second names', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // Disposal goes in reverse order, so the drive is gone before the test's home folder is cleared
  // away.
  using drive = new ExfatDrive(sync.home);
  sync.store.profiles.updateProfile('photos', { localPath: drive.path });
  const write = (content: string) => writeFileSync(`${drive.path}/a`, content);
  write('old');
  await sync.sync();
  await put('copy/a', 'theirs');
  write('ours');
  await sync.sync();
  // The download fails after the whole file has been copied, so the copy has to be removed again.
  aws.fault('GetObject', { times: 1, status: 403, code: 'AccessDenied' });
  const at = { folder: drive.path };
  expect(await resolve(sync, 'both')).toMatchObject({ ok: false });
  expect(filesOf(at)).toEqual({ a: 'ours' });
  // The failure has left the conflict in place, and with the fault used up the same decision
  // succeeds.
  const { keptLocalPath = '' } = await resolve(sync, 'both');
  expect(filesOf(at)).toEqual({ a: 'theirs', [keptLocalPath]: 'ours' });
});
