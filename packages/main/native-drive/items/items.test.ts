/*
 * Checks the rules by which S3 keys become items of a drive, and back. The cases sit mostly at the
 * edges: the longest identifier, the longest name in bytes, names that differ only in case, and
 * facts that S3 leaves out. Nothing here needs a network or a disk; listings are plain objects
 * built by small helpers.
 */
import { expect, test } from 'vitest';
import { conflictCopyRelativeKey } from './conflictCopy.ts';
import { fileItem } from './fileItem.ts';
import { invisibleKeysInTree } from './invisibleKeysInTree.ts';
import {
  containerRelativePrefix,
  folderId,
  nameOf,
  normalizeDrivePrefix,
  parentIdOf,
  parseItemId,
  relativeKeyOf,
} from './itemIds.ts';
import { itemsFromListing } from './itemsFromListing.ts';
import { invalidNameReason, isLocalOnlyName } from './names.ts';

// The last one has 2 + 2047 = 2049 units, one more than allowed. The others lack a key, have a
// letter that does not fit the slash at the end, or contain an empty, "." or ".." segment or a
// null character.
test.each([
  ...['d:', 'f:', 'd:/', 'x:a', 'd:a', 'f:a/', 'f:a//b', 'f:/a', 'f:./a', 'd:a/../b/', 'f:a\0b'],
  `f:${'x'.repeat(2047)}`,
])('%j names no item', (id) => {
  expect(() => parseItemId(id)).toThrow('Invalid item identifier');
});

test('an identifier tells the folder and the name of its item', () => {
  // 2 + 2046 = 2048 units is the longest identifier that passes.
  expect(parseItemId(`f:${'x'.repeat(2046)}`).kind).toBe('file');
  const places = ['f:a.txt', 'd:a/b/', 'f:a/b/c.txt', 'root'].map((id) => [parentIdOf(id), nameOf(id)]);
  expect(places).toEqual([
    ['root', 'a.txt'],
    ['d:a/', 'b'],
    ['d:a/b/', 'c.txt'],
    ['root', ''],
  ]);
  expect(['photos', 'photos/', ''].map(folderId)).toEqual(['d:photos/', 'd:photos/', 'root']);
  expect(containerRelativePrefix('d:a/')).toBe('a/');
  expect(() => containerRelativePrefix('d:/')).toThrow('Not a folder identifier: d:/');
  // The message quotes 64 characters of the identifier: "f:" and 62 letters.
  expect(() => containerRelativePrefix(`f:${'a'.repeat(99)}`)).toThrow(/: f:a{62}$/);
});

test('a drive has what lies below its prefix, and not beside it', () => {
  const prefix = normalizeDrivePrefix('/photos/2026/');
  expect(prefix).toBe('photos/2026');
  expect(relativeKeyOf(prefix, 'photos/2026/a.jpg')).toBe('a.jpg');
  // The slash belongs to the comparison, or else "photos/2026b" would count as inside
  // "photos/2026".
  expect(relativeKeyOf(prefix, 'photos/2026b/a.jpg')).toBeNull();
});

test('the version of a file tells its content apart, however S3 has told of it', () => {
  const facts = { size: 3, modifiedAt: new Date(0), etag: '"e"', storageClass: undefined };
  const plain = fileItem('f:a', facts);
  // The 123 milliseconds are cut to .000 and STANDARD is dropped, so both items are equal in every
  // field.
  expect(fileItem('f:a', { ...facts, storageClass: 'STANDARD', modifiedAt: new Date(123) })).toEqual(plain);
  // Another storage class changes the metadata version but not the content version, and this class
  // does not make the file archived.
  expect(fileItem('f:a', { ...facts, storageClass: 'GLACIER_IR' })).toEqual({
    ...plain,
    storageClass: 'GLACIER_IR',
    metadataVersion: '"e"|1970-01-01T00:00:00.000Z|GLACIER_IR',
  });
  expect(fileItem('f:a', { ...facts, storageClass: 'DEEP_ARCHIVE' })).toMatchObject({ archived: true });
  // Without an ETag, size and time make the content version; here the time is unknown, so nothing
  // follows the last colon.
  const nothingKnown = { size: 3, modifiedAt: undefined, etag: undefined, storageClass: undefined };
  expect(fileItem('f:a', nothingKnown)).toMatchObject({ contentVersion: 'size:3:', metadataVersion: '||' });
});

test.each([
  ['aux.txt', 'reserved Windows device name'],
  ['con.tar.gz', 'reserved Windows device name'],
  ['lpt¹', 'reserved Windows device name'],
  ['com10', null],
  ['contact', null],
  ['con ', 'ends with a dot or space'],
  ['a:b', "character Windows doesn't allow"],
])('Windows says of %j: %s', (name, reason) => {
  expect(invalidNameReason(name, 'win32')).toBe(reason);
  expect(invalidNameReason(name, 'darwin')).toBeNull();
});

test('a name is too long by its bytes', () => {
  // The euro sign takes 3 bytes in UTF-8: 85 of them make exactly 255, and 86 make 258.
  expect(invalidNameReason('€'.repeat(85), 'linux')).toBeNull();
  expect(invalidNameReason('€'.repeat(86), 'linux')).toBe('name longer than 255 bytes');
});

test('locks and unsaved changes of editors stay on the computer', () => {
  const names = '~$report.docx ~WRL0001.tmp .~lock.report.odt# .notes.txt.swp ._photo.jpg Thumbs.db'.split(
    ' ',
  );
  expect(names.filter(isLocalOnlyName)).toEqual(names);
  // The first three come close to names above: two digits instead of four, nothing before the
  // extension, no dot at the start.
  expect(['~WRL01.tmp', '.swp', 'notes.swp', 'icon'].filter(isLocalOnlyName)).toEqual([]);
});

const place = { drivePrefix: 'p', containerId: 'root', platform: 'linux' as const };
/**
 * An empty name gives "p/", the marker of the drive's own top folder, while the helper below makes
 * "p//" of it, a folder without a name.
 */
const objects = (...names: string[]) => names.map((name) => ({ Key: `p/${name}`, Size: 1 }));
const folders = (...names: string[]) => names.map((name) => ({ Prefix: `p/${name}/` }));

test('of names that cannot be side by side the first is shown, and the others are told', () => {
  // The same map goes into both calls, as for two pages of one listing: the folder "Note" then
  // loses to the file "note" of the first page.
  const taken = new Map();
  const first = itemsFromListing(
    place,
    {
      Contents: objects('', 'Report', 'e\u0301', '\u00e9', '.DS_Store', 'note'),
      CommonPrefixes: folders('report', 'A', 'a', ''),
    },
    taken,
  );
  expect(first.items.map(({ id }) => id)).toEqual(['d:a/', 'd:report/', 'f:e\u0301', 'f:note']);
  expect(first.hidden).toEqual([
    { key: 'p//', reason: 'empty name' },
    { key: 'p/A/', reason: 'name differs only in letter case from another item' },
    { key: 'p/.DS_Store', reason: 'system file' },
    { key: 'p/Report', reason: 'a folder has the same name' },
    { key: 'p/\u00e9', reason: 'name differs only in letter case from another item' },
  ]);
  const second = itemsFromListing(place, { CommonPrefixes: folders('Note') }, taken);
  expect(second.items).toEqual([]);
});

test('what a tree has that no listing shows is found, but for files of the system', () => {
  // "a" is sorted before "A" and keeps the name, so "A/y" is hidden. Both .DS_Store and "._p" are
  // system files in visible folders and are not told, nor are the markers "" and "a/".
  const keys = ['', '.DS_Store', 'a/x', 'A/y', 'a/', '.Trashes/z', 'a/b/\u0001', 'a/b/._p'].map(
    (key) => `p/t/${key}`,
  );
  expect(invisibleKeysInTree({ drivePrefix: 'p', platform: 'darwin' }, 't/', keys)).toEqual([
    { key: 'p/t/.Trashes/z', reason: 'system folder' },
    { key: 'p/t/a/b/\u0001', reason: 'control character' },
    { key: 'p/t/A/y', reason: 'name differs only in letter case from another item' },
  ]);
});

test('a conflict copy keeps its folder and its extension', () => {
  // Months count from 0, so 9 is October. The time is local here and in the code, so the result
  // does not depend on the time zone.
  const time = new Date(2026, 9, 26, 0, 12);
  // A dot at the very start or end makes no extension, and of several extensions only the last one
  // moves behind the stamp.
  const copies = [
    ['docs/report.docx', 1, 'docs/report (conflict 2026-10-26 0012).docx'],
    ['docs/report.docx', 2, 'docs/report (conflict 2026-10-26 0012 2).docx'],
    ['.env', 1, '.env (conflict 2026-10-26 0012)'],
    ['archive.tar.gz', 1, 'archive.tar (conflict 2026-10-26 0012).gz'],
    ['notes.', 1, 'notes. (conflict 2026-10-26 0012)'],
  ] as const;
  for (const [key, attempt, copy] of copies) expect(conflictCopyRelativeKey(key, time, attempt)).toBe(copy);
  // The ending takes 31 bytes, which leaves 224 for the stem: 74 euro signs, or 222 bytes, remain
  // of the 83. Whole characters are dropped, so none is cut in half.
  const long = conflictCopyRelativeKey(`${'€'.repeat(83)}.txt`, time);
  expect(Buffer.byteLength(long)).toBeLessThanOrEqual(255);
  expect(long).toMatch(/^€+ \(conflict 2026-10-26 0012\)\.txt$/);
});
