/*
 * Checks which files of a package are taken as sources, how all of them are counted, and that the
 * limit on unpacking keeps a crafted package from taking long.
 */
import { expect, test } from 'vitest';
import { makeZip } from '../../testing/testZip.ts';
import { extractFilesFromZip, zipFileEntryCount } from './sourceFiles.ts';

test('source files are read as far as they fit, and counted with all others', () => {
  const file = (name: string, kilobytes: number) => ({ name, content: 'a'.repeat(1024 * kilobytes) });
  // After first.js, too-long.js would make more than 1,024 KB (400 + 700) and is skipped, but
  // last.js still fits with its 100. So a file that is too large does not end the reading.
  const zip = makeZip([
    { name: 'lib/' },
    { name: 'lib/index.js', content: 'exports' },
    { name: 'node_modules/x/index.js', content: 'exports' },
    { name: 'logo.png', content: 'exports' },
    { name: 'empty.js' },
    { name: 'bomb.js', content: 'aaa', size: 2 },
    { name: 'program', content: 'a\0' },
    file('first.js', 400),
    file('too-long.js', 700),
    file('last.js', 100),
  ]);
  const files = extractFilesFromZip(zip).map(({ path, content }) => [path, content.length]);
  expect(files).toEqual([
    ['lib/index.js', 7],
    ['first.js', 400 * 1024],
    ['last.js', 100 * 1024],
  ]);
  // Ten entries less the folder lib/; files that were left out or could not be read count too.
  expect(zipFileEntryCount(zip)).toBe(9);
  // An archive's directory is at its end, so cutting that off leaves nothing to list.
  const broken = zip.subarray(0, 1000);
  expect([extractFilesFromZip(broken), zipFileEntryCount(broken)]).toEqual([[], 0]);
});

test('a small package full of large files holds nothing up', () => {
  const zip = makeZip([{ name: 'zeros', content: Buffer.alloc(1024 * 1024) }]);
  const start = zip.indexOf('PK\x01\x02', 0, 'latin1');
  const end = zip.indexOf('PK\x05\x06', 0, 'latin1');
  // All 60,000 records point to the same packed megabyte, which keeps the archive small.
  const list = Array.from({ length: 60_000 }, () => zip.subarray(start, end));
  const trailer = Buffer.from(zip.subarray(end));
  // The end record holds the total number of entries at offset 10, in 16 bits, so it could be
  // 65,535 at most.
  trailer.writeUInt16LE(list.length, 10);
  const began = performance.now();
  // Zeros are no text, so they never count towards the text limit. The limit of 20 MB unpacked
  // ends the loop at the 21st entry.
  expect(extractFilesFromZip(Buffer.concat([zip.subarray(0, start), ...list, trailer]))).toEqual([]);
  // All of them would take a minute.
  expect(performance.now() - began).toBeLessThan(10_000);
});
