/*
 * Checks that an item new in the target goes below a folder already there under that folder's real
 * spelling, that it gets prefix plus path otherwise, and that an existing item keeps its own name.
 */
import { expect, it } from 'vitest';
import { normalizeSyncRelativePath } from '../../relativePath.ts';
import { targetNames } from './targetNames.ts';

const item = (realName: string, prefix: string) => {
  const relativePath = normalizeSyncRelativePath(realName.slice(prefix.length));
  return { relativePath, realName, size: 1 };
};
const rowOf = (relativePath: string, target?: ReturnType<typeof item>) =>
  ({ relativePath, status: 'different', checksum: 'unavailable', target }) as const;

// With the prefix '2024/', the file '2024//a/b' records folder 'a' as '2024//a', so 'a/c' becomes
// '2024//a/c'. In the last case what is there is a file, so no folder is recorded.
it.each([
  ['', 'e\u0301te\u0301/a', 'été/b', 'e\u0301te\u0301/b'],
  ['2024/', '2024/o/e\u0301/a', 'o/é/ü/b', '2024/o/e\u0301/ü/b'],
  ['2024/', '2024//a/b', 'a/c', '2024//a/c'],
  ['', 'a\\b/c', 'a/b/d', 'a\\b/d'],
  ['2024/', '2024/a/b', 'c/d', '2024/c/d'],
  ['2024/', '2024/e\u0301', 'é/d', '2024/é/d'],
])('below %j beside %j, %j is called %j', (prefix, there, path, name) => {
  const before = item(there, prefix);
  const nameOf = targetNames([rowOf(before.relativePath, before), rowOf(path)], prefix);
  expect(nameOf(rowOf(path))).toBe(name);
  expect(nameOf(rowOf(before.relativePath, before))).toBe(there);
});
