/*
 * Checks a table of prefixes against their canonical forms: blank or slash-only input gives an
 * empty string, while climbing to the root or above gives null.
 */
import { expect, test } from 'vitest';
import { canonicalizeS3Prefix } from './canonicalizeS3Prefix.ts';

test.each([
  [undefined, ''],
  ['', ''],
  ['///', ''],
  ['/photos/2024/', 'photos/2024'],
  ['a\\b', 'a/b'],
  ['a//b/', 'a/b'],
  ['a/./b/../c', 'a/c'],
  ['a/b/..', 'a'],
  ['a/..', null],
  ['../x', null],
  ['a/b/../../..', null],
  ['a..b/..c', 'a..b/..c'],
])('takes the prefix %j for %j', (prefix, canonical) => {
  expect(canonicalizeS3Prefix(prefix)).toBe(canonical);
});
