/*
 * Packs files into an archive and lets other programs, unzip and Python's zipfile, read them back,
 * so that the writer is not judged by its own idea of the format. The first test goes the whole
 * way through the writer; the second builds its archive from the bare records, to reach counts and
 * offsets that would take gigabytes of real files. Both work in a folder that is made before each
 * test and removed after it.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import {
  closeSync,
  mkdtempSync,
  openSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { crc32, deflateRawSync } from 'node:zlib';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { directoryRecord, endRecords, fileHeader } from './zipRecords.ts';
import { ZipWriter } from './zipWriter.ts';

let folder: string;
let archive: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zip-'));
  archive = join(folder, 'all.zip');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Each call replaces the same file, so it has to be added to the archive before the next call. The
 * size comes from the disk and counts bytes, not characters.
 */
function write(content: Buffer | string): { path: string; size: number } {
  const path = join(folder, 'file');
  writeFileSync(path, content);
  return { path, size: statSync(path).size };
}

/** What another program says to the archive. */
const unzip = (...options: string[]) => execFileSync('unzip', options, { encoding: 'buffer' });

const mebibyte = 1024 * 1024;
/**
 * 44 bytes times 70,000 are 3,080,000: two whole chunks of the writer and most of a third.
 */
const words = Buffer.from('All work and no play makes Jack a dull boy. '.repeat(70_000));

test('packs files so that another program finds each of them equal', () => {
  // The lengths are edges of the writer's loop: nothing at all, exactly one chunk, and two chunks
  // with a single byte left over. Random bytes do not shrink, so those chunks are stored, while
  // the text is packed; the last file changes between the two ways.
  const files = {
    empty: Buffer.alloc(0),
    'ünï/text.txt': words,
    'just a chunk': words.subarray(0, mebibyte),
    'packed already': randomBytes(2 * mebibyte + 1),
    'of both kinds': Buffer.concat([randomBytes(mebibyte), words, randomBytes(mebibyte)]),
  };
  let packed = 0;
  {
    // The block closes the archive at its end, before unzip opens it.
    using zip = new ZipWriter(archive, {
      onPacked(length) {
        packed += length;
      },
    });
    for (const [name, content] of Object.entries(files)) {
      const { path, size } = write(content);
      zip.add(path, name, size, name === 'empty');
    }
    zip.finish();
  }
  // The lengths reported are those before packing, so they add up to the contents.
  expect(packed).toBe(Buffer.concat(Object.values(files)).length);
  unzip('-q', archive, '-d', folder);
  for (const [name, content] of Object.entries(files))
    expect(readFileSync(join(folder, name)).equals(content), name).toBe(true);
  const modes = ['empty', 'just a chunk'].map((name) => statSync(join(folder, name)).mode & 0o777);
  expect(modes).toEqual([0o755, 0o644]);
  // The random parts alone make 4 MiB and a byte; what is left over has to hold all of the text
  // and the records.
  expect(statSync(archive).size).toBeLessThan(4.2 * mebibyte);
  expect(String(unzip('-l', archive))).toMatch(/1980-01-01 00:00 +ünï\/text.txt/);
});

// The old fields end at 65,535 entries and at 4 GiB; here are 70,001 entries, the last of them at
// 5 GiB.
test('lists more files, and files farther away, than the old form of the format can', () => {
  const name = (i: number) => `files/${i}`;
  const file = { size: 1, packedSize: 3, crc32: crc32('a') };
  const data = deflateRawSync('a');
  const far = 5 * 1024 ** 3;
  const output = openSync(archive, 'w');
  const directory: Buffer[] = [];
  const parts: Buffer[] = [];
  let offset = 0;
  for (let i = 0; i <= 70_000; i++) {
    const entry = { name: Buffer.from(name(i)), offset, ...file };
    // The last one stands behind a hole that takes up no space on the disk.
    if (i === 70_000) entry.offset = far;
    const record = Buffer.concat([fileHeader(entry), data]);
    directory.push(directoryRecord(entry));
    if (i === 70_000) writeSync(output, record, 0, record.length, far);
    else parts.push(record);
    offset += record.length;
  }
  writeSync(output, Buffer.concat(parts), 0, undefined, 0);
  const list = Buffer.concat(directory);
  // The 1000 bytes leave room for the last file's record, which begins at `far`.
  const start = far + 1000;
  writeSync(
    output,
    Buffer.concat([list, endRecords(directory.length, start, list.length)]),
    0,
    undefined,
    start,
  );
  closeSync(output);
  // The first file, the last one before the hole and the one behind it hold an "a" each.
  expect(String(unzip('-p', archive, name(0), name(69_999), name(70_000)))).toBe('aaa');
  const script =
    'import sys, zipfile; z = zipfile.ZipFile(sys.argv[1]); print(len(z.namelist()), z.read(sys.argv[2]))';
  const answer = execFileSync('python3', ['-c', script, archive, name(70_000)], { encoding: 'utf8' });
  expect(answer.trim()).toBe("70001 b'a'");
});
