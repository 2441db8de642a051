/*
 * Checks how keys become output paths: through `setOutputPaths` for a named platform, and through
 * `fitOutputPaths` for a real folder. The tables pair each key with the path expected for it, and
 * their order counts, because an earlier key gets the plain name and a later one the number. The
 * remaining tests cover drives that ignore letter case, names beyond the length limit, and the
 * time that thousands of equal names take.
 */
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { fitOutputPaths, setOutputPaths, workFolderName } from './archivePaths.ts';

/**
 * The entries are changed in place, so the paths are read from the same objects after the call.
 */
async function pathsOf(keys: string[], platform: NodeJS.Platform = 'linux'): Promise<string[]> {
  const entries = keys.map((key) => ({ key, size: 1, archivePath: '' }));
  await setOutputPaths(entries, platform);
  return entries.map(({ archivePath }) => archivePath);
}

/**
 * 126 letters of 2 bytes each make 252. With `aaaa` the name has 256 bytes and with `a.txt` 257,
 * both just over the limit of 255.
 */
const long = (letter: string) => 'ä'.repeat(126) + letter;

// Folders are entered before any object takes its name. So `logs` becomes `logs (2)` although it
// comes first, and the key `logs (2)`, finding that taken, becomes `logs (2) (2)`.
test.each<[string, NodeJS.Platform, Record<string, string>]>([
  [
    'keys that are no paths',
    'linux',
    {
      'a//b': 'a/b',
      'a/b': 'a/b (2)',
      '/etc/passwd': 'etc/passwd',
      '../../up.txt': '_/_/up.txt',
      'x\\..\\y': 'x/_/y',
      './c\u0000\n.txt': 'c__.txt',
      '/./': 'object',
      'C:/boot.ini': 'C_/boot.ini',
      '.MIRELO-download/manifest.json': '_.MIRELO-download/manifest.json',
      'film.mp4': 'film.mp4',
      'film.mp4.mirelo-part': 'film.mp4.mirelo-part_',
    },
  ],
  [
    'names that are taken, also by a folder or by a number',
    'linux',
    {
      logs: 'logs (2)',
      'logs/a.txt': 'logs/a.txt',
      'logs (2)': 'logs (2) (2)',
      'b (2).txt': 'b (2).txt',
      'b.txt': 'b.txt',
      '/b.txt': 'b (3).txt',
      '//b.txt': 'b (4).txt',
      'd/.profile': 'd/.profile',
      'd//.profile': 'd/.profile (2)',
    },
  ],
  ['letter case on Linux', 'linux', { 'A.txt': 'A.txt', 'a.txt': 'a.txt' }],
  [
    'letter case and composed letters on a Mac',
    'darwin',
    {
      'A.txt': 'A.txt',
      'a.txt': 'a (2).txt',
      'e\u0301': 'e\u0301',
      é: 'é (2)',
      ΟΔΟΣ: 'ΟΔΟΣ',
      οδοσ: 'οδοσ (2)',
      'q?.txt': 'q?.txt',
    },
  ],
  [
    'names that Windows forbids',
    'win32',
    {
      'reports/con.txt': 'reports/_con.txt',
      'COM1/x': '_COM1/x',
      'company/x': 'company/x',
      'notes.': 'notes_',
      'a. /b': 'a__/b',
      'what?.txt': 'what_.txt',
      'What*.txt': 'What_ (2).txt',
    },
  ],
])('gives each object a path of its own: %s', async (_, platform, expected) => {
  const keys = Object.keys(expected);
  const paths = await pathsOf(keys, platform);
  expect(Object.fromEntries(paths.map((path, i) => [keys[i], path]))).toEqual(expected);
});

// `fitOutputPaths` changes paths only on Linux, so elsewhere the second half would fail.
test.skipIf(process.platform !== 'linux')('keeps letter cases apart on a USB stick', async () => {
  const folder = temporaryFolder();
  const entries = ['A', 'a'].map((key) => ({ key, size: 1, archivePath: key }));
  mkdirSync(join(folder, workFolderName));
  await fitOutputPaths(entries, folder);
  expect(entries.map(({ archivePath }) => archivePath)).toEqual(['A', 'a']);
  // As a file system answers that ignores letter case.
  symlinkSync(workFolderName, join(folder, workFolderName.toUpperCase()));
  // The upper-case name of the work folder is now found through the link, so the paths are set
  // again by Windows' rules.
  await fitOutputPaths(entries, folder);
  expect(entries.map(({ archivePath }) => archivePath)).toEqual(['A', 'a (2)']);
});

test('keeps names apart that are too long for the file system', async () => {
  const paths = await pathsOf([
    `${long('aaaa')}/x`,
    `${long('aaab')}/x`,
    `${long('a')}.txt`,
    `/${long('a')}.txt`,
  ]);
  expect(new Set(paths).size).toBe(4);
  // These names differ only in their last letter, which shortening cuts off. The hash of the full
  // name keeps them apart.
  expect(paths[0]!.split('/')[0]).not.toBe(paths[1]!.split('/')[0]);
  // Both keys yield the same name and hash, so the second is numbered, and its stem shrinks
  // further to make room.
  expect(paths[3]).toMatch(/ \(2\)\.txt$/);
  for (const name of paths.flatMap((path) => path.split('/')))
    expect(Buffer.byteLength(name)).toBeLessThanOrEqual(255);
});

test('counts on quickly when very many names are equal', async () => {
  // 15 binary digits allow 32,768 different keys, enough for 20,000. Each control character turns
  // into `_`, so all of them want the same name of 15 underscores.
  const keys = Array.from({ length: 20_000 }, (_, i) =>
    [...i.toString(2).padStart(15, '0')].map((bit) => (bit === '0' ? '\u0001' : '\u0002')).join(''),
  );
  const start = process.cpuUsage();
  expect(new Set(await pathsOf(keys)).size).toBe(keys.length);
  // In microseconds of work, whatever else the computer does: a search for each of them would take half a minute.
  expect(process.cpuUsage(start).user).toBeLessThan(5_000_000);
});
