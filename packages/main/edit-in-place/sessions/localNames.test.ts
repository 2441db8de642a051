/*
 * Checks, with plain tables, how object keys become names of local files and of edited copies, and
 * which folder holds the local copies.
 */
import { expect, test } from 'vitest';
import { editInPlaceTempRoot } from '../../disk/editInPlaceTempRoot.ts';
import { copyKeyFor, sanitizeEditFileName } from './localNames.ts';

// A name is cut to 180 characters: 175 and ".docx" where the ending is kept, or 180 of the stem
// where the ending is too long. If nothing remains, it is "object".
test.each([
  ['docs/list.md', 'list.md'],
  ['docs/CON.txt', '_CON.txt'],
  ['a/b/report?.docx', 'report_.docx'],
  ['a/notes.txt. ', 'notes.txt'],
  ['a/...', 'object'],
  ['.env', '.env'],
  [`a/${'x'.repeat(300)}.docx`, `${'x'.repeat(175)}.docx`],
  [`a/${'x'.repeat(300)}.${'y'.repeat(24)}`, 'x'.repeat(180)],
])('the local copy of %s is %s', (key, name) => {
  expect(sanitizeEditFileName(key)).toBe(name);
});

// The time is in UTC without its milliseconds. A leading dot starts no ending, so `.env` gets it
// at the end.
test.each([
  ['docs/report.docx', 'docs/report (edited 20261026T090507Z).docx'],
  ['notes', 'notes (edited 20261026T090507Z)'],
  ['a.b/.env', 'a.b/.env (edited 20261026T090507Z)'],
])('a copy of %s is %s', (key, copy) => {
  expect(copyKeyFor(key, new Date('2026-10-26T09:05:07.250Z'))).toBe(copy);
});

// A relative `LOCALAPPDATA` is passed over in favour of the user data folder.
test.each([
  ['linux', '/home/ana/.config/Corvane', '', '/home/ana/.config/Corvane/edit-in-place'],
  ['win32', 'R:\\Corvane', 'C:\\Users\\ana\\Local', 'C:\\Users\\ana\\Local\\Corvane\\edit-in-place'],
  ['win32', 'R:\\Corvane', 'Local', 'R:\\Corvane\\edit-in-place'],
])('on %s copies lie where only this computer has them', (platform, userData, LOCALAPPDATA, root) => {
  expect(editInPlaceTempRoot(userData, platform, { LOCALAPPDATA })).toBe(root);
});
