import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DeleteObjectCommand } from '@aws-sdk/client-s3';
import type { ConflictChoice } from '@corvane/bridge/folder-sync/conflicts.ts';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { testBucket } from '../../testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, places, put } = testBucket(aws);
const inStep = { lastSyncStatus: 'success', lastSyncError: null };
const patience = 10_000;

const deleteObject = (key: string) =>
  aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key: key }));

/** A folder whose files were edited here and elsewhere since they were last in step. */
async function inConflict(sync: TestFolderSync, names = ['a']): Promise<void> {
  sync.write(Object.fromEntries(names.map((name) => [name, 'old'])));
  await sync.sync();
  for (const name of names) await put(`copy/${name}`, `theirs, ${name}`);
  sync.write(Object.fromEntries(names.map((name) => [name, `ours, ${name}`])));
  await sync.sync();
  expect(sync.profile.lastSyncError).toBe(`${names.length} file(s) in conflict (waiting on user)`);
}

const filesOf = ({ folder }: TestFolderSync) =>
  Object.fromEntries(
    readdirSync(folder)
      .filter((name) => name !== '.mirelo-sync')
      .map((name) => [name, readFileSync(join(folder, name), 'utf8')]),
  );

/** Decides as the window does. */
const resolve = (sync: TestFolderSync, choice: ConflictChoice, relPath = 'a') =>
  sync.api.folderSyncResolveConflict('photos', relPath, choice);
const conflictsOf = (sync: TestFolderSync) => sync.store.conflicts.listConflictsForProfile('photos');

test.each(places)('either side of a conflict can win at %s, or both', async (_place, endpoint) => {
  using sync = new TestFolderSync(aws.credentials, endpoint);
  await inConflict(sync, ['a', 'b.txt', 'c']);

  expect(await resolve(sync, 'remote')).toEqual({ ok: true });
  expect(sync.profile.lastSyncError).toBe('2 file(s) in conflict (waiting on user)');
  const { keptLocalPath = '', ...outcome } = await resolve(sync, 'both', 'b.txt');
  expect(outcome).toEqual({ ok: true });
  expect(keptLocalPath).toMatch(/^b\.local-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d-\d{3}Z\.txt$/);
  expect(filesOf(sync)).toEqual({
    a: 'theirs, a',
    'b.txt': 'theirs, b.txt',
    [keptLocalPath]: 'ours, b.txt',
    c: 'ours, c',
  });
  expect(await resolve(sync, 'local', 'c')).toEqual({ ok: true });
  await vi.waitFor(() => expect(sync.profile).toMatchObject(inStep), patience);
  expect(await resolve(sync, 'local', 'c')).toEqual({
    ok: false,
    error: 'Conflict no longer exists; refresh and try again',
  });
  expect(await objects()).toEqual({
    'copy/': '',
    'copy/a': 'theirs, a',
    'copy/b.txt': 'theirs, b.txt',
    [`copy/${keptLocalPath}`]: 'ours, b.txt',
    'copy/c': 'ours, c',
  });
  const downloads = sync.store.history
    .getSyncFileHistory('photos')
    .flatMap(({ action, relPath }) => (action === 'download' ? relPath : []));
  expect(downloads).toEqual(['b.txt', 'a']);
});

test('what changed after the user looked is shown first, on either side', async () => {
  using sync = new TestFolderSync(aws.credentials);
  await inConflict(sync);
  await put('copy/a', 'theirs, newer');
  for (const choice of ['remote', 'both'] as const) {
    expect(await resolve(sync, choice)).toEqual({
      ok: false,
      error: 'The remote object changed after this conflict was detected; refresh before resolving it',
    });
    expect(filesOf(sync)).toEqual({ a: 'ours, a' });
    await put('copy/a', `theirs, newer than ${choice}`);
  }
  await resolve(sync, 'remote');
  sync.write({ a: 'ours, newer' });
  expect(await resolve(sync, 'remote')).toMatchObject({
    error: expect.stringMatching(/^The local file changed/),
  });
  expect(await sync.api.folderSyncPreviewConflict('photos', 'a')).toEqual({
    ...{ ok: true, relPath: 'a', localBinary: false, remoteBinary: false, truncated: false },
    localText: 'ours, newer',
    remoteText: 'theirs, newer than both',
  });
  expect(await resolve(sync, 'remote')).toEqual({ ok: true });
  expect(filesOf(sync)).toEqual({ a: 'theirs, newer than both' });
});
