/*
 * Checks the rules for a set of tags and the merging of two sets, both plain functions that need
 * no S3. Tags are written as short text and turned into objects by the helpers.
 */
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { expect, it } from 'vitest';
import { mergeTagSets, validateTagSet } from './tagSets.ts';

const tag = (key: string, value = '') => ({ key, value });
/** From "a=1 b=2". */
const tags = (text: string): Tag[] =>
  text
    .split(' ')
    .filter(Boolean)
    .map((pair) => tag(pair.split('=')[0]!, pair.split('=')[1]));
/**
 * Keys are numbered, so that many tags never fail as duplicates.
 */
const many = (count: number) => Array.from({ length: count }, (_, index) => tag(`key ${index}`));

// Limits are tested on both sides: 10 and 11 tags, keys of 128 and 129 characters. Keys that
// differ in case or by a blank are different keys.
it.each<[unknown, string | undefined]>([
  [[], undefined],
  [many(10), undefined],
  [[tag('env'), tag('Env'), tag(' env')], undefined],
  [[tag('k'.repeat(128), 'v'.repeat(256))], undefined],
  [{ length: 1 }, 'tags must be an array'],
  [many(11), 'Too many tags (11). AWS allows a maximum of 10 tags per object.'],
  [[null], 'Each tag must have a string `key` and string `value`.'],
  [[{ key: 'env' }], 'Each tag must have a string `key` and string `value`.'],
  [[tag(' ')], 'Tag keys cannot be empty or whitespace-only.'],
  [[tag('k'.repeat(129))], `Tag key "${'k'.repeat(30)}…" exceeds 128 characters.`],
  [[tag('env', 'v'.repeat(257))], 'Tag value for key "env" exceeds 256 characters.'],
  [[tag('env'), tag('env')], 'Duplicate tag key "env" — AWS requires unique keys per object.'],
])('says what is wrong with a set of tags: %j', (set, fault) => {
  expect(validateTagSet(set)).toBe(fault);
});

// A replaced tag keeps its place, as "b" does in the first row. The second shows that removal wins
// over an incoming tag.
it.each([
  ['a=1 b=1', 'b=2 c=3', [], 'a=1 b=2 c=3'],
  ['a=1 b=1', 'a=2', ['a'], 'b=1'],
  ['a=1 A=1', '', ['a'], 'A=1'],
  ['', 'a=1', [], 'a=1'],
])('merges %j with %j without %j to %j', (existing, incoming, removeKeys, merged) => {
  expect(mergeTagSets(tags(existing), tags(incoming), removeKeys)).toEqual(tags(merged));
});
