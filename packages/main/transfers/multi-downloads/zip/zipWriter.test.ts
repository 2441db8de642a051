/*
 * Packs files of different kinds with ZipWriter and lets the unzip command unpack and list the
 * result, so the archive is judged by a program that shares no code with the writer. Each test
 * gets its own temporary folder, which holds the source file, the archive and the unpacked files,
 * and is removed afterwards.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ZipWriter } from './zipWriter.ts';

let folder: string;
let archive: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zip-'));
  archive = join(folder, 'all.zip');
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Overwrites the same file on each call, so a file must be packed before the next one is written.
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
 * 44 bytes repeated 70,000 times make 3,080,000 bytes, a little under three mebibytes, that
 * compress very well.
 */
const words = Buffer.from('All work and no play makes Jack a dull boy. '.repeat(70_000));

test('packs files so that another program finds each of them equal', () => {
  const files = {
    empty: Buffer.alloc(0),
    'ünï/text.txt': words,
    'just a chunk': words.subarray(0, mebibyte),
    'packed already': randomBytes(2 * mebibyte + 1),
    'of both kinds': Buffer.concat([randomBytes(mebibyte), words, randomBytes(mebibyte)]),
  };
  // The block ends the writer's life before unzip opens the archive.
  {
    using zip = new ZipWriter(archive);
    for (const [name, content] of Object.entries(files)) {
      const { path, size } = write(content);
      zip.add(path, name, size);
    }
    zip.finish();
  }
  unzip('-q', archive, '-d', folder);
  for (const [name, content] of Object.entries(files))
    expect(readFileSync(join(folder, name)).equals(content), name).toBe(true);
  // The random bytes alone take 4 MiB and cannot shrink, so about 0.2 MiB is left for all the
  // repeated text and the headers. Storing the text uncompressed would exceed that.
  expect(statSync(archive).size).toBeLessThan(4.2 * mebibyte);
  expect(String(unzip('-l', archive))).toMatch(/1980-01-01 00:00 +ünï\/text.txt/);
});
