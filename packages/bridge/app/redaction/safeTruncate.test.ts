import { expect, test } from 'vitest';
import { safeCutIndex, safeTruncate } from './index.ts';

const BASE64 = 'aB3/='.repeat(1000);
const URL = 'see https://ann:secret@store.example:8443/bucket';

test.each([
  ['keeps a text of the full length', 'one two', 7, 'one two'],
  ['cuts before a delimiter', 'one two three', 7, 'one two'],
  ['goes back to the last delimiter', 'key AKIAIOSFODNN7EXAMPLE', 18, 'key '],
  ['keeps names with dots, hyphens and at signs whole', 'to ann-b.c@x.io, bob', 10, 'to '],
  ['keeps base64 with slashes and equals signs whole', `x ab/cd=ef/gh more`, 9, 'x '],
  ['never cuts between user, password, host and port', URL, URL.indexOf('secret') + 3, 'see https:'],
  ['cuts behind a host', 'see https://store.example:8443 now', 30, 'see https://store.example:8443'],
  ['drops a last token without end', `token ${BASE64}`, 4096, 'token [truncated]'],
  ['drops a text that is one token', '🪣'.repeat(500), 401, '[truncated]'],
])('%s', (_what, text, max, kept) => {
  expect(safeTruncate(text, max)).toBe(kept);
});

test('counts the mark in, and adds it only to what it cut', () => {
  expect(safeTruncate('one two three', 9, ' …')).toBe('one two …');
  expect(safeTruncate('one two', 7, ' …')).toBe('one two');
  expect(safeTruncate(`one ${BASE64}`, 4096, ' …')).toBe('one [truncated] …');
});

test('looks for a place to cut 256 characters back, no further', () => {
  expect(safeCutIndex(`one ${'x'.repeat(300)}`, 4 + 256)).toBe(4);
  expect(safeCutIndex(`one ${'x'.repeat(300)}`, 4 + 257)).toBe(-1);
  expect([safeCutIndex('one two', 99), safeCutIndex('one two', 0)]).toEqual([7, 0]);
});
