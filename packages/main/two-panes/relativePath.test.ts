/*
 * Checks how relative paths are brought into one form for comparing, and that a path resolved
 * against a folder stays below it.
 */
import { expect, test } from 'vitest';
import { normalizeSyncRelativePath, resolveSyncLocalPath } from './relativePath.ts';

test.each([
  ['a/b.txt', 'a/b.txt'],
  ['a\\b.txt', 'a/b.txt'],
  ['//a', 'a'],
  ['e\u0301', 'é'],
  ['.../..a', '.../..a'],
])('%j is compared as %j', (path, normalized) => {
  expect(normalizeSyncRelativePath(path)).toBe(normalized);
});

// '..\\b' shows why separators are replaced before the segments are checked: only as '../b' does
// it have a '..' segment.
test.each(['', '/', 'a//b', 'a/', './a', 'a/../../b', '..\\b', 'a\0'])(
  '%j cannot be a file below a folder',
  (path) => {
    expect(() => normalizeSyncRelativePath(path)).toThrow('Unsafe or empty relative path');
  },
);

test('a path leads below its folder and nowhere else', () => {
  expect(resolveSyncLocalPath('/', 'a')).toBe('/a');
  expect(resolveSyncLocalPath('/photos', 'a/b')).toBe('/photos/a/b');
  // '/photos2/a' also begins with '/photos', so comparing plain prefixes would let it through;
  // 'a/..' is the folder itself, not below it.
  for (const path of ['../photos2/a', '../../etc/passwd', 'a/..'])
    expect(() => resolveSyncLocalPath('/photos', path)).toThrow('Path escapes the selected local folder');
});
