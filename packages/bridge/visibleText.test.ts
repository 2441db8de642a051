/*
 * Checks that marks without width or turning the direction become U+FFFD, while joiners and
 * right-to-left letters stay.
 */
import { expect, it } from 'vitest';
import { visibleName, visibleText } from './visibleText.ts';

// A newline becomes 0x2400 + 0x0a, U+240A; \x9b lies beyond those signs.
it.each([
  ['invoice-\u202egpj.exe', 'invoice-�gpj.exe'],
  ['\u2066a\u2069\u061c\u200e\u200f\u200b\ufeff', '�a������'],
  ['two\nlines\x1b\x7f\x9b', 'two␊lines␛␡�'],
  ['תמונה של סבתא.jpg', 'תמונה של סבתא.jpg'],
  // The joiners of a Persian word and of a family
  ['می\u200cخواهم 👩‍👩‍👧.txt', 'می\u200cخواهم 👩‍👩‍👧.txt'],
])('shows %j as %s', (name, shown) => expect(visibleName(name)).toBe(shown));

it('leaves the lines of a text', () => expect(visibleText('a\n\u202eb')).toBe('a\n�b'));
