import { open, stat } from 'node:fs/promises';
import { startReading } from '../../transfers/index.ts';

/** A file that has rested for less, in milliseconds, can change again and keep its time: some drives count in steps of 2 s. */
const shortestRest = 2000;

/** The MD5 of a file's whole content, in hexadecimal digits. Another thread reads it. */
export async function hashFileMD5(path: string, signal: AbortSignal): Promise<string> {
  await using file = await open(path);
  const { size: length } = await file.stat();
  const { md5 } = await startReading({ fd: file.fd, length, md5: true, sha256: false }, signal).digests;
  return md5!;
}

/** A file's content, and what the file was like just before it was read. */
export async function readContent(path: string, signal: AbortSignal) {
  const { size, mtimeMs, ctimeMs } = await stat(path);
  // The first can be set to the future, and the second is new after each renaming.
  const isFresh = Date.now() - Math.min(mtimeMs, ctimeMs) < shortestRest;
  return { size, mtimeMs, md5: await hashFileMD5(path, signal), ...(isFresh && { isFresh }) };
}
