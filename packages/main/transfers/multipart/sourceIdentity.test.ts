/*
 * Compares hashing and range reading with results worked out in memory from the same random bytes.
 * The file is written once, before the tests run, and both only read it, so they can share it.
 */
import { hash, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { crc32 } from 'node:zlib';
import { afterAll, expect, test } from 'vitest';
import { fileHandleRangeStream, hashFileSha256, readMultipartSourceIdentity } from './index.ts';

const folder = mkdtempSync(join(tmpdir(), 'corvane-source-'));
const path = join(folder, 'film.mp4');
const content = randomBytes(3_500_000);
writeFileSync(path, content);
afterAll(() => rmSync(folder, { recursive: true }));

test('hashes a file, many at once', async () => {
  const sha256 = hash('sha256', content);
  const hashes = await Promise.all(Array.from({ length: 10 }, () => hashFileSha256(path)));
  // A set keeps equal hashes once, so a single wrong one among the ten would show as a second
  // entry.
  expect(new Set(hashes)).toEqual(new Set([sha256]));

  const partSize = 1_234_567;
  const { mtimeMs } = await stat(path);
  // `subarray` stops at the end of the content: two parts have 1,234,567 bytes and the last has
  // 1,030,866.
  const parts = [0, 1, 2].map((part) => content.subarray(part * partSize, (part + 1) * partSize));
  expect(await readMultipartSourceIdentity(path, undefined, undefined, { md5: true, partSize })).toEqual({
    size: content.length,
    mtimeMs,
    sha256,
    md5: hash('md5', content),
    crc32: parts.map((part) => crc32(part)),
  });
  await expect(hashFileSha256(join(folder, 'missing'))).rejects.toMatchObject({ code: 'ENOENT' });
});

test('reads ranges of an open file and leaves it open', async () => {
  await using file = await open(path);
  const read = async (...range: [number, number?, number?]) =>
    (await buffer(fileHandleRangeStream(file, ...range))).equals(
      content.subarray(range[0], range[1] === undefined ? undefined : range[1] + 1),
    );
  // The cases are the whole file, a single byte, and 2,000,000 bytes in chunks of 77,777, which
  // leaves a shorter last chunk. Each read after the first also needs the handle to be still open.
  expect([await read(0), await read(10, 10), await read(1_000_000, 2_999_999, 77_777)]).toEqual([
    true,
    true,
    true,
  ]);
});
