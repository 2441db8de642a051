/*
 * Checks on real files how the folder of a local copy is moved aside and deleted, and what is
 * spared: a copy that was just saved, and files that the user has put beside it.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { removeEditFolder, takeAway } from './editFolder.ts';
import { lookOf } from './fileWatch.ts';

/** A local copy in a folder of its own, with other files beside it. */
function makeCopy(...others: string[]) {
  // The copy gets a folder below the temporary one, as takeAway renames that folder to a sibling,
  // here "session.old".
  const localPath = join(temporaryFolder(), 'session', 'list.md');
  mkdirSync(dirname(localPath));
  for (const name of ['list.md', ...others]) writeFileSync(join(dirname(localPath), name), 'first');
  return localPath;
}

test('a local copy is taken away from its program, unless that has just saved it', async () => {
  const localPath = makeCopy();
  const look = await lookOf(localPath);
  writeFileSync(localPath, 'second');
  expect(takeAway(localPath, look)).toBe(false);
  // Without an earlier look nothing proves the file unchanged, so it is put back.
  expect(takeAway(localPath, undefined)).toBe(false);
  expect(readdirSync(dirname(localPath))).toEqual(['list.md']);
  expect(takeAway(localPath, await lookOf(localPath))).toBe(true);
  expect(() => writeFileSync(localPath, 'third')).toThrow('ENOENT');
  // The folder is already aside; removal has to find it there, and the next check shows that
  // neither name is left.
  expect(await removeEditFolder(localPath)).toBeUndefined();
  expect(readdirSync(dirname(dirname(localPath)))).toEqual([]);
});

test('what programs leave beside a local copy goes with it, but no file that its user has saved there', async () => {
  const leavings = [
    'list.md~',
    '.list.md.swp',
    '~$list.md',
    '.~lock.list.md#',
    'list.bak',
    'list (S3 version).md',
  ];
  expect(await removeEditFolder(makeCopy(...leavings))).toBeUndefined();
  const localPath = makeCopy(...leavings, 'new list.md');
  const path = join(dirname(localPath), 'new list.md');
  // The answer names the original folder, as it is moved back when something stays.
  expect(await removeEditFolder(localPath)).toBe(path);
  expect(readdirSync(dirname(localPath))).toContain('new list.md');
  expect(readdirSync(dirname(localPath))).not.toContain('list.md');
});
