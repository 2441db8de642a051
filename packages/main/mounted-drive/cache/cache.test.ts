/*
 * Tests how the mounted drive deals with files that rclone has cached: decoding their stored
 * names, telling whether a file is complete, keeping unsent files out of rclone's reach, and
 * judging whether an object at S3 may be taken for the expected one. The folder tests write real
 * files in rclone's layout, with a JSON record under vfsMeta and the content under vfs.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { decryptedSize, judgeObject, notedTime } from './judgeObject.ts';
import { decodeRcloneCacheName } from './rcloneNames.ts';
import {
  pendingCount,
  rangesCoverFile,
  scanRcloneFolder,
  scanVirtualDriveCache,
  setUnsentAside,
} from './scanCache.ts';

test.each([
  ['：s3{a}', ':s3{a}'],
  ['a‛：', 'a：'],
  ['a‛b', 'a‛b'],
  ['a␠', 'a '],
  ['a‛␠', 'a␠'],
  ['a‛', 'a‛'],
  ['．．', '..'],
  ['␁␀', '\u0001␀'],
])('on Windows %j stands for %j', (stored, name) => {
  expect(decodeRcloneCacheName(stored, 'win32')).toBe(name);
  expect(decodeRcloneCacheName(stored, 'linux')).toBe(stored);
});

// Parts may come in any order, overlap or be empty. In the second case 0 to 9 and 11 to 19 are
// there, so byte 10 is missing. An empty file is whole without parts.
test.each([
  [
    [
      [10, 10],
      [0, 10],
    ],
    20,
    true,
  ],
  [
    [
      [0, 10],
      [11, 9],
    ],
    20,
    false,
  ],
  [
    [
      [0, 15],
      [5, 15],
      [3, 0],
    ],
    20,
    true,
  ],
  [[], 0, true],
  [[], 1, false],
])('the parts %j of a file of %i bytes', (parts, size, isWhole) => {
  expect(rangesCoverFile(parts.map(([Pos, Size]) => ({ Pos, Size })) as object[], size)).toBe(isWhole);
});

test('what was not sent is kept from rclone, also cut-off files and those with a damaged record', () => {
  const folder = temporaryFolder();
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  };
  const save = (name: string, record: object | string, content = 'mine') => {
    write(`vfsMeta/:s3{a}/photos/${name}`, typeof record === 'string' ? record : JSON.stringify(record));
    write(`vfs/:s3{a}/photos/${name}`, content);
  };
  const whole = { Dirty: true, Size: 4, Rs: [{ Pos: 0, Size: 4 }], Fingerprint: '1,then' };
  // Three of the five are pending: the cut-off one has 4 bytes where its record says 9, and the
  // damaged one has an empty record. The text 'true' does not count as Dirty.
  save('whole', whole);
  save('cut off', { ...whole, Size: 9 });
  save('damaged', '');
  save('sent', { ...whole, Dirty: false });
  save('text', { ...whole, Dirty: 'true' });
  expect(scanRcloneFolder(folder).pending).toHaveLength(3);
  setUnsentAside(folder);
  expect(pendingCount(scanRcloneFolder(folder))).toBe(0);
  expect(readdirSync(join(folder, 'vfs/:s3{a}/photos'))).toEqual(['sent', 'text']);
  // A later drive has saved the same file again.
  save('whole', whole, 'more');
  // Setting aside again must not replace the first copy, so photos/whole is expected twice below.
  setUnsentAside(folder);
  const { pending } = scanVirtualDriveCache(folder);
  expect(pending.map(({ remotePath, problem }) => [remotePath, problem !== undefined]).sort()).toEqual([
    ['photos/cut off', true],
    ['photos/damaged', true],
    ['photos/whole', false],
    ['photos/whole', false],
  ]);
});

test('an object is what the user has seen, the very file, or somebody else’s', () => {
  const modTime = '2027-01-02T10:02:04.2240+01:00';
  const file = {
    size: 6,
    md5: 'aa'.repeat(16),
    modTime,
    fingerprint: `3,2027-01-02 09:01:37 +0000 UTC,${'bb'.repeat(16)}`,
  };
  // Agrees with the fingerprint in size, time and MD5: this is the object as it was before the
  // user's change, while file describes the new content of 6 bytes.
  const head = {
    ContentLength: 3,
    ETag: `"${'bb'.repeat(16)}"`,
    LastModified: new Date('2027-01-02T09:01:37Z'),
  };
  expect(judgeObject(file, head)).toBe('expected');
  // One second of difference is enough to make it somebody else's.
  expect(judgeObject(file, { ...head, LastModified: new Date('2027-01-02T09:01:38Z') })).toBe('other');
  // An mtime that contradicts the fingerprint counts too, although LastModified fits.
  expect(judgeObject(file, { ...head, Metadata: { mtime: '1' } })).toBe('other');
  expect(judgeObject({ ...file, fingerprint: '' }, head)).toBe('other');
  // It got its name only after it was saved, in the place of an object that had been there for long.
  const minutes = (count: number) => Date.parse(modTime) - count * 60_000;
  const renamed = { ...file, fingerprint: '', madeAt: Date.parse(modTime) };
  const changed = (at: number) => ({ ...head, LastModified: new Date(at) });
  // Without a fingerprint the object's age before madeAt decides: 20 minutes are enough, 5 are
  // not. In the third case the object changed 10 minutes after madeAt.
  expect(judgeObject(renamed, changed(minutes(20)))).toBe('expected');
  expect(judgeObject(renamed, changed(minutes(5)))).toBe('other');
  expect(judgeObject({ ...renamed, madeAt: minutes(30) }, changed(minutes(20)))).toBe('other');
  expect(judgeObject(file, { ContentLength: 6, ETag: 'aa'.repeat(16) })).toBe('arrived');
  // In parts, and so without an MD5.
  const parts = { ContentLength: 6, ETag: '"x-2"', Metadata: { mtime: notedTime(modTime) } };
  // 10:02:04.2240 at +01:00 is 09:02:04.224 UTC, written in seconds and without the last zero.
  expect(parts.Metadata.mtime).toBe('1798880524.224');
  expect(judgeObject(file, parts)).toBe('arrived');
  // Here a single millisecond tells the two apart.
  expect(judgeObject({ ...file, modTime: '2027-01-02T09:02:04.225Z' }, parts)).toBe('other');
  // 32 bytes in front, and 16 for each 64 KiB.
  expect([32, 49, 32 + 65552, 32 + 65552 + 17].map(decryptedSize)).toEqual([0, 1, 65536, 65537]);
});
