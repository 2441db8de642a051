/*
 * Checks which metadata values pass through unchanged and which become encoded words, by comparing
 * with fixed results and by decoding the words again.
 */
import { expect, test } from 'vitest';
import { toUserMetadata } from './userMetadata.ts';

test('writes new texts in ASCII, and leaves those that an object has', () => {
  const found = { kept: 'Ã\u0084da', replaced: 'a' };
  const wanted = { kept: found.kept, replaced: 'a\nb', plain: 'a=b ~', name: 'Grüße' };
  expect(toUserMetadata(wanted, found)).toEqual({
    kept: found.kept,
    replaced: '=?UTF-8?B?YQpi?=',
    plain: 'a=b ~',
    name: '=?UTF-8?B?R3LDvMOfZQ==?=',
  });
});

test('splits long texts, but no letter', () => {
  const text = '日本😀'.repeat(50);
  const words = toUserMetadata({ text }).text!.split(' ');
  expect(Math.max(...words.map((word) => word.length))).toBeLessThanOrEqual(75);
  // The slice takes off the 10 characters of “=?UTF-8?B?” and the closing “?=”. Each word is
  // decoded alone, so a letter cut between two words would not come back.
  const read = words.map((word) => Buffer.from(word.slice(10, -2), 'base64').toString());
  expect(read.join('')).toBe(text);
});
