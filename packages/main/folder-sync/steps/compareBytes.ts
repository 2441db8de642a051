import { open } from 'node:fs/promises';
import { dirname } from 'node:path';
import { contentMd5, type ObjectHead } from '../../objects/index.ts';
import { SOURCE_SHA_METADATA, startReading } from '../../transfers/index.ts';
import type { Arrivals } from './arrivals.ts';
import type { PullScope } from './pullScope.ts';
import { removePart, uniqueTempPath } from './receivedParts.ts';
import { fetchWhole, type WantedObject } from './receiveFile.ts';

/**
 * Compares a file with an object whose ETag is no MD5 and which no sync has written. Answers the MD5 of the object: `md5` of the
 * file when both are alike, and an empty text when they are not but nothing more is known. Answers null when there was nothing to
 * compare. An ordinary upload of this program has noted what tells; of other programs' objects, all bytes are fetched.
 */
export async function compareBytes(
  scope: PullScope,
  found: ObjectHead,
  wanted: WantedObject,
  file: { path: string; size: number; md5: string },
  arrivals: Arrivals,
  signal: AbortSignal,
): Promise<string | null> {
  const isTold = contentMd5(found) !== undefined || found.Metadata?.['content-md5'] !== undefined;
  if (isTold || found.ContentLength !== file.size) return null;
  const sha256 = found.Metadata?.[SOURCE_SHA_METADATA];
  if (sha256) return (await readSha256(file, signal)) === sha256.toLowerCase() ? file.md5 : '';
  const folder = dirname(file.path);
  arrivals.begin(folder);
  const part = uniqueTempPath(folder);
  try {
    return (await fetchWhole(scope, { ...wanted, mode: 0o600 }, part, { signal, onProgress() {} })).md5;
  } finally {
    await removePart(part);
  }
}

async function readSha256({ path, size }: { path: string; size: number }, signal: AbortSignal) {
  await using file = await open(path);
  return (await startReading({ fd: file.fd, length: size, md5: false, sha256: true }, signal).digests).sha256;
}
