import { renameSync, rmSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestFolder } from '../scan/testFolder.ts';
import { planPush } from './planPush.ts';

afterEach(() => vi.useRealTimers());

test('sends what is new or has other content, and moves what has moved', async () => {
  const folder = new TestFolder(temporaryFolder());
  for (const name of ['b', 'c', 'kept']) folder.write(name, 'same');
  folder.write('text');
  expect(await folder.run()).toEqual({ uploads: ['b', 'c', 'kept', 'text'] });
  expect(await folder.run()).toEqual({});

  for (const name of ['b', 'c']) rmSync(join(folder.path, name));
  folder.write('moved/1', 'same');
  folder.write('text', 'text', new Date(0));
  folder.write('new');
  folder.write('c/file');
  expect(await folder.run()).toEqual({
    uploads: ['c/file', 'new'],
    renames: ['b -> moved/1'],
    deletions: ['c'],
    refreshed: ['text'],
  });
  expect(await folder.run()).toEqual({});
});

test('forgets what is gone where deletions stay here', async () => {
  const folder = new TestFolder(temporaryFolder(), { deleteRemoteOnLocalDelete: false });
  folder.write('old');
  folder.write('kept');
  await folder.run();
  renameSync(join(folder.path, 'old'), join(folder.path, 'new'));
  expect(await folder.run()).toEqual({ uploads: ['new'], forgotten: ['old'] });
});

test('reads a file again that was changed just before it was read', async () => {
  const folder = new TestFolder(temporaryFolder());
  const changed = new Date(Date.now() - 3_600_000);
  const runAfter = (rest: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now: changed.getTime() + rest });
    return folder.run();
  };
  folder.write('draft', 'one', changed);
  await runAfter(1999);
  folder.write('draft', 'two', changed);
  expect(await runAfter(1999)).toEqual({ uploads: ['draft'] });
  expect(await runAfter(2000)).toEqual({ refreshed: ['draft'] });
  expect(await runAfter(2000)).toEqual({});
});

test('plans nothing for a file that vanishes or cannot be read', async () => {
  const folder = new TestFolder(temporaryFolder());
  for (const name of ['locked', 'vanished']) folder.write(name);
  await folder.run();
  for (const name of ['locked', 'vanished']) folder.write(name, 'changed');
  folder.write('huge');
  truncateSync(join(folder.path, 'huge'), 5 * 1024 ** 4 + 1);
  const scan = await folder.scan();
  for (const name of ['locked', 'vanished']) rmSync(join(folder.path, name));
  // A folder cannot be read as a file, even by an administrator.
  folder.write('locked/file');
  const { signal } = new AbortController();
  expect(await planPush(scan, { profile: folder.profile, signal })).toMatchObject({
    uploads: [],
    deletions: [],
    locked: [
      { relPath: 'huge', reason: 'it is larger than 5 TiB' },
      { relPath: 'locked', reason: 'EISDIR' },
    ],
  });
});
