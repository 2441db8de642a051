/*
 * Checks the tag rules at their edges: what passes, which single message each fault gives, and
 * which rows count as empty. The validator stops at the first fault, so each failing case is built
 * to reach just the check it is meant for.
 */
import { expect, test } from 'vitest';
import { nonEmptyTagRows, validateObjectTags } from './validateObjectTags.ts';

const tagsOf = (...keys: string[]) => keys.map((key) => ({ key, value: '' }));
const flower = '🌻';
/**
 * One character but two UTF-16 units: 128 of them have a length of 256, and still fit the limit
 * for keys.
 */
const letter = '𝒜';

test.each([
  ['nothing', []],
  ['keys that differ in their case or their blanks', tagsOf('env', 'Env', ' env')],
  ['letters and numbers of all scripts, and some signs', [{ key: 'Größe ٣_.:/=+-@', value: '日本 ½' }]],
  ['characters that count as two elsewhere', [{ key: letter.repeat(128), value: letter.repeat(256) }]],
])('S3 takes %s', (_, tags) => {
  expect(validateObjectTags(tags)).toBeUndefined();
});

// The last case has two faults: the repeated "env" comes before the empty key, so it is the one
// named.
test.each([
  [tagsOf(...'abcdefghijk'), 'S3 allows at most 10 tags per object (11 entered).'],
  [tagsOf('a', ' '), 'Every tag needs a key.'],
  [tagsOf('k'.repeat(129)), `Tag key "${'k'.repeat(24)}…" is longer than 128 characters.`],
  [[{ key: 'a', value: 'v'.repeat(257) }], 'The value for "a" is longer than 256 characters.'],
  [tagsOf('AWS:team'), 'Tag key "AWS:team" uses the reserved aws: prefix.'],
  [
    [{ key: 'a', value: '1,2' }],
    'Tag "a" contains characters S3 does not allow (use letters, numbers, spaces and + - = . _ : / @).',
  ],
  [
    tagsOf(flower),
    `Tag "${flower}" contains characters S3 does not allow (use letters, numbers, spaces and + - = . _ : / @).`,
  ],
  [tagsOf('env', 'a', 'env', ''), 'Tag key "env" is used more than once.'],
])('says what S3 has against %j', (tags, fault) => {
  expect(validateObjectTags(tags)).toBe(fault);
});

test('only rows in which nothing is typed are left out, and the others stay as they are', () => {
  const rows = [
    { key: ' ', value: '' },
    { key: ' a ', value: ' ' },
    { key: '', value: 'b' },
  ];
  // The blanks around " a " must survive, as trimming is left to callers.
  expect(nonEmptyTagRows(rows)).toEqual(rows.slice(1));
});
