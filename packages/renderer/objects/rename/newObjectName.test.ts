/*
 * Checks the pure functions behind the rename dialog's name field with tables of cases: splitting,
 * warning about extensions, and refusing names.
 */
import { expect, test } from 'vitest';
import { checkNewName, extensionChangeWarning, splitExtension } from './newObjectName.ts';

test.each([
  ['report.pdf', 'report', '.pdf'],
  ['archive.tar.gz', 'archive.tar', '.gz'],
  ['README', 'README', ''],
  ['.env', '.env', ''],
  ['archive.', 'archive.', ''],
])('splits %j into %j and %j', (name, basename, extension) => {
  expect(splitExtension(name)).toEqual({ basename, extension });
});

// Extensions are compared with their case, so ".pdf" to ".PDF" is a change.
test.each([
  ['report.pdf', 'summary.pdf', undefined],
  ['report.pdf', 'report.PDF', /from "\.pdf" to "\.PDF"/],
  ['report.pdf', 'report', /removing the "\.pdf"/],
  ['README', 'README.md', /adding the "\.md"/],
])('warns of what a rename from %j to %j does to the extension', (current, next, warning) => {
  if (warning) expect(extensionChangeWarning(current, next)).toMatch(warning);
  else expect(extensionChangeWarning(current, next)).toBeUndefined();
});

// The folder "docs/" takes 5 bytes and "é" takes 2, so 5 + 509 × 2 + 1 = 1,024 passes and 5 + 510
// × 2 = 1,025 fails.
test.each([
  ['nothing', '', /empty/],
  ['a folder in it', 'a/b', /different folder/],
  ['a tab', 'a\tb', /control characters/],
  ['a key of 1,024 bytes', `${'é'.repeat(509)}a`, undefined],
  ['a key of 1,025 bytes', 'é'.repeat(510), /1024-byte/],
])('checks a new name: %s', (_, name, fault) => {
  const found = checkNewName(name, 'docs/');
  if (fault) expect(found).toMatch(fault);
  else expect(found).toBeUndefined();
});
