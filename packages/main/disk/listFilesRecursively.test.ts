/*
 * Walks one real folder tree, built once and only read by the tests, to check which files are
 * listed and which folders are reported as unread. The tree reaches one level past the depth limit
 * and contains a link back to its own root.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { listFilesRecursively } from './listFilesRecursively.ts';

let folder: string;
const deep = (depth: number) => join(folder, 'real', ...Array(depth).fill('d'));

beforeAll(() => {
  // The walk resolves its start, so the expected paths must be free of links, too.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-walk-')));
  mkdirSync(deep(21), { recursive: true });
  // Depth 20 is the last that is read; at 21 the folder is reported instead of its file.
  for (const [depth, name] of [
    [0, 'a.txt'],
    [1, ' b '],
    [20, 'last'],
    [21, 'too deep'],
  ] as const) {
    writeFileSync(join(deep(depth), name), '');
  }
  symlinkSync(join(folder, 'real'), join(folder, 'link'), 'junction');
  // Following this link would lead into the same tree again.
  symlinkSync(folder, join(folder, 'real', 'loop'), 'junction');
});
afterAll(() => rmSync(folder, { recursive: true }));

it.each(['real', 'link'])(
  'lists the files of a folder and what lies too deep, by its %s path',
  async (name) => {
    const { files, unread } = await listFilesRecursively(join(folder, name));
    expect(files.map(({ relativePath }) => relativePath).sort()).toEqual([
      'a.txt',
      'd/ b ',
      `${'d/'.repeat(20)}last`,
    ]);
    expect(files.map(({ filePath }) => filePath)).toContain(join(deep(1), ' b '));
    expect(unread).toEqual([{ path: deep(21), reason: 'It lies more than 20 folders deep.' }]);
  },
);

it('does not take what it cannot read for empty', async () => {
  for (const path of [join(folder, 'missing'), join(folder, 'real', 'a.txt')]) {
    const reason = expect.stringMatching(/ENOENT|ENOTDIR/);
    expect(await listFilesRecursively(path)).toEqual({ files: [], unread: [{ path, reason }] });
  }
});
