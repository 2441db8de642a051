/*
 * Plans uploads from real files in a temporary folder and checks which keys, empty folders and
 * refusals come out. The helper turns pairs of name and path into chosen items, collects the
 * failures, and rebuilds each file's path from its key.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { filePathOf, planUpload } from './uploadPlan.ts';

let folder: string;
beforeAll(() => {
  // Folders are planned by their real path, so a temporary folder behind a link would not match
  // the expected paths.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'corvane-plan-')));
  mkdirSync(join(folder, 'album', 'empty'), { recursive: true });
  mkdirSync(join(folder, 'other'));
  for (const name of ['album/a', 'other/a', 'b']) writeFileSync(join(folder, name), '');
});
afterAll(() => rmSync(folder, { recursive: true }));

async function plan(names: [name: string, path: string][], s3BasePrefix = 'in/') {
  // An empty path stays empty; joined, it would name the temporary folder itself.
  const items = names.map(([name, path]) => ({ name, path: path && join(folder, path) }));
  const failures: [string, string][] = [];
  const { files, emptyFolders } = await planUpload(
    { bucketName: 'photos', s3BasePrefix, items },
    '',
    (s3Key, _, error) => failures.push([s3Key, error]),
  );
  const paths = [...files].map(([key, item]) => [key, filePathOf(key, item)]);
  return { files: Object.fromEntries(paths), empty: emptyFolders.map(({ s3Key }) => s3Key), failures };
}

it('gives each file the prefix, its name and its path below the folder as key, unchanged', async () => {
  const found = await plan(
    [
      ['album', 'album'],
      ['x//b', 'b'],
      ['none', 'album/empty'],
    ],
    'in//',
  );
  expect(found).toEqual({
    files: { 'in//album/a': join(folder, 'album/a'), 'in//x//b': join(folder, 'b') },
    empty: ['in//none'],
    failures: [],
  });
});

/**
 * Each letter takes two bytes: with 'in/' the key has 514 characters but 3 + 1022 = 1025 bytes,
 * one too many.
 */
const long = 'ü'.repeat(511);

it.each([
  ['', 'b', /Only filesystem paths/],
  ['b', 'missing', /^Cannot access 'b': ENOENT/],
  ['b', `${'../'.repeat(20)}etc/hostname`, /outside allowed directories/],
  ['../b', 'b', /“.” or “..”/],
  ['x/./b', 'b', /“.” or “..”/],
  [long, 'b', /longer than 1024 bytes/],
  ['taken', 'b', /album.a is to get the same name/],
])('refuses %s from %s', async (name, path, error) => {
  // The valid item goes first, so a second 'taken' is the one refused, and every case shows that a
  // refusal leaves other files planned.
  const { files, failures } = await plan([
    ['taken', 'album/a'],
    [name, name ? path : ''],
  ]);
  expect(Object.keys(files)).toEqual(['in/taken']);
  expect(failures).toEqual([[`in/${name}`, expect.stringMatching(error)]]);
});
