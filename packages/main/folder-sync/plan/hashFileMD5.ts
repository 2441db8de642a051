import { open } from 'node:fs/promises';
import { startReading } from '../../transfers/index.ts';

/** A file that has rested for less, in milliseconds, can change again and keep its time: some drives count in steps of 2 s. */
const shortestRest = 2000;

/** The MD5 of a file's whole content in hexadecimal digits, and what the file was like when another thread began to read it. */
export async function hashFileMD5(path: string, signal: AbortSignal) {
  await using file = await open(path);
  const { size, mtimeMs, ctimeMs } = await file.stat();
  // The first can be set to the future, and the second is new after each renaming.
  const isFresh = Date.now() - Math.min(mtimeMs, ctimeMs) < shortestRest;
  const { md5 } = await startReading({ fd: file.fd, length: size, md5: true, sha256: false }, signal).digests;
  return { size, mtimeMs, ctimeMs, md5: md5!, ...(isFresh && { isFresh }) };
}
