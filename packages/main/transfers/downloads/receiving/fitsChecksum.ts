import { hash } from 'node:crypto';
import { crc32 } from 'node:zlib';
import { Crc32c, Crc64Nvme } from '@aws-sdk/checksums/crc';
import { crc32ToBase64 } from '../../multipart/index.ts';

const base64 = (sum: Uint8Array) => Buffer.from(sum).toString('base64');

/** By the name that S3's headers have for them; the quickest first. */
const algorithms: Record<string, (bytes: Buffer) => string | Promise<string>> = {
  crc32: (bytes) => crc32ToBase64(crc32(bytes)),
  sha1: (bytes) => hash('sha1', bytes, 'base64'),
  sha256: (bytes) => hash('sha256', bytes, 'base64'),
  crc64nvme: async (bytes) => base64(await digest(new Crc64Nvme(), bytes)),
  crc32c: async (bytes) => base64(await digest(new Crc32c(), bytes)),
};

/** Whether an object is what the storage has a checksum of. Where it has none of the whole, nothing speaks against it. */
export async function fitsChecksum(
  bytes: Buffer,
  headers: Readonly<Record<string, string>>,
): Promise<boolean> {
  for (const [name, sumOf] of Object.entries(algorithms)) {
    const expected = headers[`x-amz-checksum-${name}`];
    // The checksum of an object that came in parts tells their number.
    if (expected && !expected.includes('-')) return (await sumOf(bytes)) === expected;
  }
  return true;
}

function digest(sum: Crc32c | Crc64Nvme, bytes: Buffer): Promise<Uint8Array> {
  sum.update(bytes);
  return sum.digest();
}
