/*
 * Checks what `LocalPathPresence` answers for paths in real temporary folders, and when it refuses
 * to answer. The root is a subfolder of the temporary one, so that tests can remove, replace or
 * rename it. Plain absence gives false, while a root that is empty or unreadable makes the check
 * fail.
 */
import { mkdirSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { LocalPathPresence } from './localPathPresence.ts';

/** A folder with these paths, those of folders with a slash at their ends. */
function folderWith(...paths: string[]) {
  const root = join(temporaryFolder(), 'synced');
  const pathOf = (relPath: string) => join(root, relPath);
  for (const path of paths) {
    mkdirSync(pathOf(path.endsWith('/') ? path : join(path, '..')), { recursive: true });
    if (!path.endsWith('/')) writeFileSync(pathOf(path), '');
  }
  // A patience of 0 lets a listing expire as soon as it is read, so later checks see changes on
  // the disk.
  const presence = new LocalPathPresence(root, () => [], 0);
  return { root, pathOf, isPresent: (relPath: string) => presence.isPresent(relPath) };
}

test.each([
  ['a/b', true],
  ['a/B', false],
  ['A/b', false],
  ['a/c', false],
  ['gone/b', false],
  ['a/b/c', false],
  ['in composed form: \u00e9/\u00e9', true],
  ['empty/', true],
  // A folder has taken the place of a file, and the other way round.
  ['empty', false],
  ['a/b/', false],
  ['broken link', true],
  ['broken link/b', false],
])('%s: %s', async (relPath, isThere) => {
  // The names are written decomposed but asked for composed, as listings are keyed by the composed
  // form.
  const { pathOf, isPresent } = folderWith('a/b', 'in composed form: e\u0301/e\u0301', 'empty/');
  // The link itself is looked at, not its target, so it is present although it leads nowhere.
  symlinkSync(pathOf('nowhere'), pathOf('broken link'));
  expect(await isPresent(relPath)).toBe(isThere);
});

test('in doubt nothing counts as gone', async () => {
  const { root, isPresent } = folderWith('a/b');
  const refusal = (reason: string) => `Could not check local file (${reason}); remote delete skipped`;
  rmSync(join(root, 'a'), { recursive: true });
  await expect(isPresent('a/b')).rejects.toThrow(refusal('ROOT_EMPTY'));
  rmSync(root, { recursive: true });
  await expect(isPresent('a/b')).rejects.toThrow(refusal('ROOT_MISSING'));
  writeFileSync(root, '');
  await expect(isPresent('a/b')).rejects.toThrow(refusal('ROOT_NOT_DIRECTORY'));
  rmSync(root);
  // A link to itself cannot be resolved; this error has no name of its own, so its code is the
  // reason.
  symlinkSync(root, root);
  await expect(isPresent('a/b')).rejects.toThrow(refusal('ELOOP'));
});

test('a drive that goes between two looks takes no file with it', async () => {
  const { root } = folderWith('a/b', 'c');
  const presence = new LocalPathPresence(root, () => [], Number.POSITIVE_INFINITY);
  // Only the root's listing is kept by this, with "a" in it. Reading "a" then fails, which makes
  // the root be read afresh and found empty.
  expect(await presence.isPresent('c')).toBe(true);
  renameSync(root, `${root}-pulled out`);
  mkdirSync(root);
  await expect(presence.isPresent('a/b')).rejects.toThrow('ROOT_EMPTY');
});
