/*
 * Tests how typed folder paths become prefixes, which of them are refused and with which message,
 * and how an object's key is carried over to the new folder.
 */
import { expect, test } from 'vitest';
import { destinationKeyFor, normalizeMovePrefixes } from './prefixes.ts';

/**
 * An "é" takes two bytes in UTF-8, so this is 1,024 bytes, and 1,025 once the closing slash is
 * added: one too many. Without its first letter it comes to 1,023 with the slash, which fits.
 */
const long = 'é'.repeat(512);

test.each([
  ['photos', 'archive/2026', 'photos/', 'archive/2026/'],
  ['photos/', '/pictures/', 'photos/', 'pictures/'],
  ['photos/', 'photos-old', 'photos/', 'photos-old/'],
  ['a/b/', 'a/', 'a/b/', 'a/'],
  ['a/b/', '', 'a/b/', ''],
  ['a/b/', null, 'a/b/', ''],
  [' a /', '...', ' a /', '.../'],
  ['a/', long.slice(1), 'a/', `${long.slice(1)}/`],
])('%j is moved to %j', (from, to, source, destination) => {
  expect(normalizeMovePrefixes(from, to)).toEqual({ source, destination });
});

const odd = 'contains an empty, "." or ".." path segment.';

test.each([
  ['', 'b', 'Source folder is required.'],
  [undefined, 'b', 'Source folder is required.'],
  // Without the slash at its start, a path would be that of another folder.
  ['/a/', 'b', 'Folders whose path begins with "/" cannot be moved.'],
  ['a', '/a/', 'Source and destination are the same folder.'],
  ['a/', 'a/b/', 'A folder cannot be moved inside itself.'],
  ['a\tb/', 'b', 'Source folder contains control characters.'],
  ['a/', 'b\x7f', 'Destination folder contains control characters.'],
  [long, 'b', 'Source folder exceeds 1,024 bytes.'],
  ['a/', long, 'Destination folder exceeds 1,024 bytes.'],
  ['photos//x', 'b', `Source folder ${odd}`],
  ['a/./b', 'b', `Source folder ${odd}`],
  ['a/', 'a/../b', `Destination folder ${odd}`],
])('%j is not moved to %j', (from, to, message) => {
  expect(() => normalizeMovePrefixes(from, to)).toThrow(
    expect.objectContaining({ code: 'InvalidInput', message }),
  );
});

test('an object keeps its place in the folder, and one from elsewhere gets none', () => {
  // The source is cut off once, at the start: "a//b" is left of "a/a//b", with its double slash
  // untouched.
  expect(destinationKeyFor('a/a//b', 'a/', 'new/a/')).toBe('new/a/a//b');
  // The folder's own marker has nothing after the prefix, so at the root it is left with an empty
  // key.
  expect(destinationKeyFor('a/', 'a/', '')).toBe('');
  expect(() => destinationKeyFor('b/a/x', 'a/', 'c/')).toThrow('b/a/x is not inside a/');
});
