/*
 * Syncs a folder while bind mounts and a silent FUSE file system come and go inside it. Needs root
 * on Linux, otherwise both tests are skipped. What a run stores about the drives decides how the
 * next run judges absent files, so the order of mounts, runs and unmounts matters.
 */
import { execFileSync } from 'node:child_process';
import { closeSync, existsSync, mkdirSync, mkdtempSync, openSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { LocalPathPresence } from './localPathPresence.ts';
import { TestFolder } from './testFolder.ts';

const mayMount = process.platform === 'linux' && process.getuid?.() === 0;

// The second case keeps to one device, so a device number cannot give the mount away and the list
// of mount points has to.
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
  // The inner mount lies within the outer one and has to go first, as a busy mount cannot be
  // unmounted.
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
  // Both mounts show the same source, so one written file appears under two paths.
  const files = ['my drives/file', 'my drives/inner/file'];
  expect(await folder.run()).toMatchObject({ uploads: [...files, 'stays'] });
  unmount(inner);
  expect(await folder.run()).toEqual({});
  unmount(outer);
  expect(await folder.run()).toEqual({});
  for (const path of files) await expect(presence.isPresent(path)).rejects.toThrow('NOT_MOUNTED');
  // At the start of a computer they come one after the other.
  mount(outer);
  // The inner folder is a plain one of the outer drive again; only the remembered drive keeps its
  // file from counting as deleted.
  expect(await folder.run()).toEqual({});
  mount(inner);
  expect(await folder.run()).toEqual({});

  // With both drives mounted, an absent file is really gone, and one removal takes both paths.
  rmSync(join(source, 'file'));
  expect(await folder.run()).toEqual({ deletions: files });
  expect(await presence.isPresent(files[0]!)).toBe(false);
});

test.runIf(mayMount && existsSync('/dev/fuse'))(
  'a link to a drive that does not answer holds up no scan',
  async () => {
    const folder = new TestFolder(temporaryFolder());
    const drive = temporaryFolder();
    // Nobody answers what the system asks of it.
    const device = openSync('/dev/fuse', 'r+');
    const options = 'fd=3,rootmode=40000,user_id=0,group_id=0';
    // The device is fourth in the child's stdio and so becomes its descriptor 3, which the options
    // name.
    execFileSync('mount', ['-i', '-t', 'fuse', '-o', options, 'silent', drive], {
      stdio: ['ignore', 'ignore', 'inherit', device],
    });
    folder.write('file');
    symlinkSync(drive, join(folder.path, 'link'));
    try {
      for (const _ of ['first', 'second']) {
        const scan = await folder.scan();
        expect(scan).toMatchObject({ fileCount: 1 });
        expect(scan).not.toHaveProperty('linkedFolders');
      }
    } finally {
      execFileSync('umount', ['--lazy', drive]);
      closeSync(device);
    }
    // Once unmounted, the link leads to an ordinary folder, which a later scan can report.
    const linked = { linkedFolders: { total: 1, first: ['link'] } };
    await vi.waitFor(async () => expect(await folder.scan()).toMatchObject(linked), 10_000);
  },
);
