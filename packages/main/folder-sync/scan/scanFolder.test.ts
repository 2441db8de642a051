/*
 * Scans real temporary folders and compares what is listed with what was done to them. Several
 * tests write files, let a run remember them, change the folder and scan again, so that only the
 * difference is left to be found. Others call walkFolder directly, where nothing known matters, or
 * put known entries into the store themselves.
 */
import { mkdirSync, renameSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { walkFolder } from './folderWalk.ts';
import { TestFolder } from './testFolder.ts';

const paths = (list: readonly { relPath: string }[]) => list.map(({ relPath }) => relPath);

test('finds what is new, changed and gone, also among very many files', async () => {
  const folder = new TestFolder(temporaryFolder());
  // More than the 1000 rows of one portion, so that the lists come from the thread in pieces: 1102
  // changed files as 1000 and 102. All the numbers have four digits, which keeps their order as
  // text the same as by value.
  const names = Array.from({ length: 1100 }, (_, index) => `many/${1000 + index}`);
  for (const name of [...names, 'a', 'z']) folder.write(name, '1');
  mkdirSync(join(folder.path, 'empty/inner'), { recursive: true });
  const first = await folder.scan();
  expect(paths(first.changed)).toEqual(['a', ...names, 'z']);
  expect(first).toMatchObject({
    fileCount: 1102,
    cacheSize: 0,
    newEmptyFolders: ['empty/inner/'],
    missing: [],
  });
  await folder.run();

  folder.write('z', '22');
  folder.write('empty/inner/file');
  rmSync(join(folder.path, 'many'), { recursive: true });
  const second = await folder.scan();
  expect(paths(second.changed)).toEqual(['empty/inner/file', 'z']);
  expect(paths(second.missing)).toEqual(names);
  // The 1103 known paths are the 1102 files and "empty/inner/". That folder is no longer empty,
  // but does not count as missing either.
  expect(second).toMatchObject({ fileCount: 3, cacheSize: 1103, newEmptyFolders: [] });
});

test('finds files that have changed places or keep their time, and one that took the place of a folder', async () => {
  const folder = new TestFolder(temporaryFolder());
  const time = new Date(Date.now() - 3_600_000);
  // Every content is cut to three characters and gets the same time, so neither size nor time
  // tells these files apart. "kept" stays untouched and must not be listed.
  for (const name of ['one', 'two', 'folder/file', 'kept', 'vault'])
    folder.write(name, name.slice(0, 3), time);
  await folder.run();
  folder.write('vault', 'new', time);
  const move = (from: string, to: string) => renameSync(join(folder.path, from), join(folder.path, to));
  // The swap needs a third name, as renaming onto an existing file would replace it.
  move('one', 'other');
  move('two', 'one');
  move('other', 'two');
  rmSync(join(folder.path, 'folder'), { recursive: true });
  folder.write('folder', 'file');
  const { changed, missing } = await folder.scan();
  expect([paths(changed), paths(missing)]).toEqual([['folder', 'one', 'two', 'vault'], ['folder/file']]);
});

test('leaves out what is not wanted, and what a run cannot take', () => {
  const folder = new TestFolder(temporaryFolder(), {
    excludePatterns: ['private', 'logs/*'],
    includePatterns: ['*.jpg'],
  });
  for (const name of ['a.jpg', 'a.txt', 'b/c.jpg', 'private/d.jpg', 'texts/e.txt', 'logs/f.jpg'])
    folder.write(name);
  const walk = walkFolder(folder.profile, []);
  expect([...walk.files.keys()].sort()).toEqual(['a.jpg', 'b/c.jpg']);
  expect([...walk.emptyFolders]).toEqual(['texts/']);
  expect(walk.truncated).toBe(false);
  // Two files are wanted, one more than the limit given here.
  expect(walkFolder(folder.profile, [], 1)).toMatchObject({ truncated: true });
});

test('follows links only within the folder, and lists no file twice', () => {
  const [folder, outside] = [new TestFolder(temporaryFolder()), new TestFolder(temporaryFolder())];
  folder.write('real/file');
  folder.write('.git/config');
  outside.write('secret');
  const link = (name: string, to: string) => symlinkSync(to, join(folder.path, name));
  // This name sorts before "real", yet the file must be listed below the real folder and not a
  // second time below the link.
  link('a link', 'real');
  link('another', 'real/file');
  link('around', '.');
  link('broken', 'gone');
  // Excludes look at the path within the folder: "kept/config" is not below ".git/", so it is
  // listed though its target is left out.
  link('kept', '.git');
  link('out', outside.path);
  const listed = (symlinkPolicy: 'skip' | 'follow-internal') =>
    [...walkFolder({ ...folder.profile, symlinkPolicy }, []).files.keys()].sort();
  expect(listed('skip')).toEqual(['real/file']);
  expect(listed('follow-internal')).toEqual(['another', 'kept/config', 'real/file']);
});

test.each([
  ['skip', { total: 5, first: ['inner', 'outside', 'caf\u00e9/menus'] }],
  ['follow-internal', { total: 4, first: ['outside', 'caf\u00e9/menus', 'deep/down/one'] }],
] as const)(
  'names the first folders that are not synced as they are links: %s',
  async (symlinkPolicy, linked) => {
    const outside = temporaryFolder();
    const folder = new TestFolder(temporaryFolder(), {
      symlinkPolicy,
      excludePatterns: ['private', 'logs/*'],
    });
    for (const name of ['real/file', 'cafe\u0301/a', 'deep/down/a', 'bin/a']) folder.write(name);
    const link = (name: string, to: string) => symlinkSync(to, join(folder.path, name));
    for (const name of ['outside', 'cafe\u0301/menus', 'deep/down/one', 'deep/down/two', 'private', 'logs'])
      link(name, outside);
    // The only link to a folder within the root. When it is followed, the total falls from 5 to 4
    // and "deep/down/one" moves up into the first three.
    link('inner', 'real');
    link('broken', 'gone');
    // Links to files are not counted, however many there are.
    for (let tool = 0; tool < 500; tool++) link(`bin/${tool}`, '../real/file');
    expect((await folder.scan()).linkedFolders).toEqual(linked);
  },
);

test('takes both Unicode forms of a name for one file, and the newer of two', async () => {
  const folder = new TestFolder(temporaryFolder());
  const [composed, decomposed] = ['caf\u00e9', 'cafe\u0301'];
  folder.write(`${decomposed}/menu`);
  await folder.run();
  renameSync(join(folder.path, decomposed), join(folder.path, composed));
  // An empty answer means that the renamed folder counted neither as new nor as deleted.
  expect(await folder.run()).toEqual({});

  folder.write(`${decomposed}/menu`, 'newer', new Date(Date.now() - 60_000));
  const { changed, collisions } = await folder.scan();
  // The path is reported composed, while absolutePath keeps the form on the disk, by which the
  // file can be opened.
  expect(changed).toMatchObject([
    { relPath: `${composed}/menu`, absolutePath: join(folder.path, decomposed, 'menu'), size: 5 },
  ]);
  expect(collisions).toEqual([`${composed}/menu`]);
});

test.skipIf(process.platform !== 'linux')(
  'takes nothing for deleted that is listed and cannot be found',
  async () => {
    const folder = new TestFolder(temporaryFolder());
    // The name is like a file that vanishes in that moment: no path leads to a name that is no text.
    writeFileSync(Buffer.from(`${folder.path}/caf\xe9`, 'latin1'), '');
    // In Latin-1 this letter is the single byte FC, which is not valid UTF-8.
    mkdirSync(Buffer.from(`${folder.path}/\xfcber`, 'latin1'));
    const known = { size: 1, mtimeMs: 1, md5: '0'.repeat(32) };
    // All but "gone" may be what lies there under an unreadable name: either with U+FFFD, which
    // Node puts in place of such a byte, or with the letter that the byte stands for in Latin-1.
    // So only "gone" may be deleted.
    const names = ['caf\uFFFD', 'caf\u00e9', 'gone', '\uFFFDber/a/b', '\u00fcber/c'];
    folder.store.hashCaches.applyHashCacheChanges(
      folder.profile.id,
      names.map((name) => [name, known]),
      [],
    );
    const reason = 'its name is not written in UTF-8';
    expect(await folder.run()).toEqual({
      deletions: ['gone'],
      locked: [
        { relPath: 'caf\uFFFD', reason },
        { relPath: '\uFFFDber', reason },
      ],
    });
  },
);

test('fails when the folder cannot be read, and at once when it is stopped', async () => {
  const folder = new TestFolder(temporaryFolder());
  const stop = new AbortController();
  const running = folder.scan(stop.signal);
  // What comes out is the reason given here, not the AbortError with which the wait for the thread
  // breaks off.
  stop.abort(new Error('Stopped'));
  await expect(running).rejects.toThrow('Stopped');
  rmSync(folder.path, { recursive: true });
  await expect(folder.scan()).rejects.toMatchObject({
    name: 'LocalWalkError',
    code: 'ENOENT',
    message: `Cannot read "${folder.path}" (ENOENT). Sync aborted so unreadable files are not treated as deleted.`,
  });
  // Now the path exists but is a file, which fails with another code than a missing folder.
  writeFileSync(folder.path, '');
  await expect(folder.scan()).rejects.toMatchObject({ code: 'ENOTDIR' });
});

test('takes every file for new when what was known of them is damaged', async () => {
  using _quiet = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const folder = new TestFolder(temporaryFolder());
  folder.write('a');
  // Enough rows to make the database longer than the 20,000 bytes it is cut to below; a shorter
  // file would be filled up with zeros instead.
  const known = Array.from(
    { length: 2000 },
    (_, index) => [`${index}`, { size: 1, mtimeMs: 1, md5: 'x' }] as const,
  );
  folder.store.hashCaches.applyHashCacheChanges(folder.profile.id, known, []);
  const path = folder.store.databasePath;
  // Closed before the cut, so that the open database does not write to the file afterwards.
  folder.store.close();
  truncateSync(path, 20_000);
  // The first try fails on the damaged database; once that is replaced, scanFolder tries again
  // with nothing known, so nothing can be missing.
  const { changed, missing } = await folder.scan();
  expect([paths(changed), missing]).toEqual([['a'], []]);
});
