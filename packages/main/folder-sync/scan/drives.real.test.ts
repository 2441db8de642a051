import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { LocalPathPresence } from './localPathPresence.ts';
import { TestFolder } from './testFolder.ts';

const mayMount = process.platform === 'linux' && process.getuid?.() === 0;

test.runIf(mayMount).each([
  ['another drive', '/dev/shm'],
  ['a folder of the same drive', tmpdir()],
])('nothing counts as deleted where %s was mounted', async (_kind, home) => {
  const folder = new TestFolder(temporaryFolder());
  const source = mkdtempSync(join(home, 'drive-'));
  const outer = join(folder.path, 'my drives');
  const inner = join(outer, 'inner');
  const mounted = new Set<string>();
  const mount = (path: string) => {
    execFileSync('mount', ['--bind', source, path]);
    mounted.add(path);
  };
  const unmount = (path: string) => {
    execFileSync('umount', [path]);
    mounted.delete(path);
  };
  onTestFinished(() => {
    for (const path of [...mounted].reverse()) unmount(path);
    rmSync(source, { recursive: true });
  });
  const { hashCaches } = folder.store;
  const presence = new LocalPathPresence(folder.path, () => hashCaches.getDrives('photos'), 0);

  for (const path of [join(source, 'inner'), outer]) mkdirSync(path);
  mount(outer);
  for (const name of ['stays', 'my drives/file']) folder.write(name);
  mount(inner);
  const files = ['my drives/file', 'my drives/inner/file'];
  expect(await folder.run()).toMatchObject({ uploads: [...files, 'stays'] });
  unmount(inner);
  expect(await folder.run()).toEqual({});
  unmount(outer);
  expect(await folder.run()).toEqual({});
  for (const path of files) await expect(presence.isPresent(path)).rejects.toThrow('NOT_MOUNTED');
  // At the start of a computer they come one after the other.
  mount(outer);
  expect(await folder.run()).toEqual({});
  mount(inner);
  expect(await folder.run()).toEqual({});

  rmSync(join(source, 'file'));
  expect(await folder.run()).toEqual({ deletions: files });
  expect(await presence.isPresent(files[0]!)).toBe(false);
});
