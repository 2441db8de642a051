import { open } from 'node:fs/promises';
import { startReading } from '../../transfers/index.ts';

/** A file that has rested for less, in milliseconds, can change again and keep its time: some drives count in steps of 2 s. */
const shortestRest = 2000;
/** In milliseconds: by then a system has brought to the disk what was written, without being asked. */
const longestDelay = 2 * 60_000;

/**
 * The MD5 of a file's whole content in hexadecimal digits, and what the file was like when another thread began to read it. The
 * content lasts: a file that a power cut has emptied, and whose object is whole, would be sent over that.
 */
export async function hashFileMD5(path: string, signal: AbortSignal) {
  await using file = await open(path);
  const { size, mtimeMs, ctimeMs } = await file.stat();
  // Windows flushes a file only for who may write to it.
  if (Date.now() - ctimeMs < longestDelay) await file.sync().catch(() => {});
  // `mtimeMs` can be set to the future, and `ctimeMs` is new after each renaming.
  const isFresh = Date.now() - Math.min(mtimeMs, ctimeMs) < shortestRest;
  const { md5 } = await startReading({ fd: file.fd, length: size, md5: true, sha256: false }, signal).digests;
  return { size, mtimeMs, ctimeMs, md5: md5!, ...(isFresh && { isFresh }) };
}
