/*
 * Checks which encoding a data URL's text is read in, and where a long text is cut. A mark in the
 * bytes wins over the named charset, and an unknown name falls back to UTF-8.
 */
import { expect, test } from 'vitest';
import { decodeDataUrlText } from './decodeDataUrlText.ts';

const dataUrl = (content: string | Buffer) =>
  `data:text/plain;base64,${Buffer.from(content).toString('base64')}`;

test.each([
  ['a short text', 'Grüße 🌊', undefined, 'Grüße 🌊'],
  ['the encoding that the object names', Buffer.from('Gr\u00fc\u00dfe', 'latin1'), 'ISO-8859-1', 'Grüße'],
  ['an encoding that nobody knows', 'Grüße', 'x-none', 'Grüße'],
  ['a byte-order mark before the named encoding', Buffer.from('\ufeffGrüße', 'utf16le'), 'latin1', 'Grüße'],
  ['a mark in UTF-8', '\ufeffGrüße', undefined, 'Grüße'],
])('reads %s', (_, content, charset, text) => {
  expect(decodeDataUrlText(dataUrl(content), charset, 100)).toEqual({ text, truncated: false });
});

test.each([
  ['a'.repeat(1_999), 1_999, false],
  ['a'.repeat(2_000), 2_000, false],
  ['a'.repeat(3_000), 2_000, true],
  ['é'.repeat(1_000_000), 2_000, true],
  // The last character would be cut in half.
  [`a${'🌊'.repeat(5_000)}`, 1_999, true],
])('cuts a long text', (content, length, truncated) => {
  // In the last row one unit precedes pairs of two, so unit 2,000 is the first half of a pair; it
  // is dropped and 1,999 remain.
  const decoded = decodeDataUrlText(dataUrl(content), undefined, 2_000);
  expect(decoded).toEqual({ text: content.slice(0, length), truncated });
});
