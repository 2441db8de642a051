/*
 * Builds small archives in memory, some with false sizes or damaged bytes, and checks what
 * readZipEntries lists, reads or refuses. Entries without readable text keep their name, while
 * archives that could use up memory make the whole call fail.
 */
import { expect, test } from 'vitest';
import { makeZip } from '../../testing/testZip.ts';
import { readZipEntries } from './readZipEntries.ts';

/**
 * The folder is never among the names offered. It is chosen all the same, to show that a folder is
 * not read even then.
 */
const chooseAll = (names: string[]) => new Set([...names, 'folder/']);
const megabyte = 1024 * 1024;

test('lists all files, and reads the chosen ones that are short texts', () => {
  // Only the first 512 characters are searched for a NUL. Here it is the 513th, so the file counts
  // as text; in the file named picture it is the 512th, so that one does not.
  const late = `${'a'.repeat(512)}\0`;
  const zip = makeZip([
    { name: 'folder/' },
    { name: 'index.js', content: 'é'.repeat(5000) },
    { name: 'stored.js', content: 'exports', method: 0 },
    { name: 'shorter.js', content: 'exports', method: 0, size: 100 },
    { name: 'late.js', content: late },
    { name: 'picture', content: `${'a'.repeat(511)}\0` },
    { name: 'long.js', content: 'a'.repeat(megabyte + 1) },
    { name: 'other.js', content: 'a', method: 12 },
    { name: 'unchosen.js', content: 'a' },
  ]);
  // Leaving off the last name leaves unchosen.js without text. The file shorter.js declares 100
  // bytes and holds 7, which is accepted: only more than declared is refused.
  expect(readZipEntries(zip, (names) => new Set(chooseAll(names.slice(0, -1))))).toEqual([
    { name: 'folder/' },
    { name: 'index.js', text: 'é'.repeat(5000) },
    { name: 'stored.js', text: 'exports' },
    { name: 'shorter.js', text: 'exports' },
    { name: 'late.js', text: late },
    { name: 'picture' },
    { name: 'long.js' },
    { name: 'other.js' },
    { name: 'unchosen.js' },
  ]);
  expect(readZipEntries(makeZip([]), chooseAll)).toEqual([]);
});

const whole = makeZip([{ name: 'index.js', content: 'a'.repeat(10_000) }]);
const bomb = (name: string, size: string) =>
  `The deployed package can't be read safely: "${name}" expands to more than its declared ${size} bytes (a ZIP bomb or a corrupt file). Redeploy was stopped.`;

// The declared sizes alone decide about the 250 MB: 200 MB and 50 MB plus one byte are one byte
// too many, without any such content. The bomb is found only while unpacking, when it passes its
// declared 1,000 bytes.
test.each([
  ['no archive', Buffer.from('exports'), 'The deployed package is not a readable ZIP file.'],
  ['one that was cut off', whole.subarray(0, -1), 'The deployed package is not a readable ZIP file.'],
  [
    'one with 60,000 files',
    makeZip([], 60_000),
    'The deployed package lists 60,000 files, more than the 50,000 Lambda Builder reads. Redeploy was stopped.',
  ],
  [
    'one with more in it than Lambda takes',
    makeZip([
      { name: 'a', size: 200 * megabyte },
      { name: 'b', size: 50 * megabyte + 1 },
    ]),
    "The deployed package expands to more than 250 MB, Lambda's unzipped size limit. Redeploy was stopped.",
  ],
  [
    'a ZIP bomb',
    makeZip([{ name: 'a\n', content: Buffer.alloc(100 * megabyte), size: 1000 }]),
    bomb('a␊', '1,000'),
  ],
  ['a file with a byte more', makeZip([{ name: 'a', content: 'aaa', size: 2 }]), bomb('a', '2')],
  ['the same without packing', makeZip([{ name: 'a', content: 'aaa', size: 2, method: 0 }]), bomb('a', '2')],
])('refuses %s at once', (_, zip, message) => {
  const before = process.memoryUsage().rss;
  expect(() => readZipEntries(zip, chooseAll)).toThrow(message);
  // Unpacking the bomb completely would take 100 MB, so staying below 50 MB shows that it was
  // stopped early.
  expect(process.memoryUsage().rss - before).toBeLessThan(50 * megabyte);
});

test('reads a damaged archive as far as that goes', () => {
  const zip = makeZip([{ name: 'index.js', content: 'exports' }, { name: 'b' }]);
  // This signature starts each record of the archive's directory. The first record stays intact
  // and the second is overwritten, so the listing ends after index.js.
  const list = zip.indexOf('PK\x01\x02', 0, 'latin1');
  zip.write('??', zip.indexOf('PK\x01\x02', list + 1, 'latin1'));
  // The data is no longer what it was packed as.
  zip.fill(0xff, 38, 42);
  // Its packed data starts at byte 38, after a header of 30 bytes and a name of 8. With that
  // damaged, the name stays and the text is missing.
  expect(readZipEntries(zip, chooseAll)).toEqual([{ name: 'index.js' }]);
});
