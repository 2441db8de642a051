/*
 * Checks that user metadata survives being written in ASCII and read again, and that texts an
 * object already has are not rewritten.
 */
import { expect, test } from 'vitest';
import { readUserMetadata, toUserMetadata } from './userMetadata.ts';

test('writes new texts in ASCII, and leaves those that an object has', () => {
  const found = { kept: 'Ã\u0084da', city: '=?utf-8?q?K=C3=B6ln_100%?=', replaced: 'a' };
  // `constructor` is also inherited by every plain object, so it must not be taken for an entry of
  // `found`.
  const wanted = { ...readUserMetadata(found), replaced: 'a\nb', plain: 'a=b ~', constructor: 'Grüße' };
  expect(wanted).toMatchObject({ kept: found.kept, city: 'Köln 100%' });
  expect(toUserMetadata(wanted, found)).toEqual({
    ...found,
    replaced: '=?UTF-8?B?YQpi?=',
    plain: 'a=b ~',
    constructor: '=?UTF-8?B?R3LDvMOfZQ==?=',
  });
});

test('splits long texts, but no letter', () => {
  const text = '日本😀'.repeat(50);
  const words = toUserMetadata({ text }).text!.split(' ');
  // Eleven letters of 4 bytes are 44 bytes, or 60 characters in Base64; with 12 around them, 72.
  expect(Math.max(...words.map((word) => word.length))).toBeLessThanOrEqual(75);
  for (const word of words) expect(text).toContain(readUserMetadata({ word }).word);
  expect(readUserMetadata({ text: words.join(' ') })).toEqual({ text });
});
