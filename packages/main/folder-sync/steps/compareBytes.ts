import { dirname } from 'node:path';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { Arrivals } from './arrivals.ts';
import { hasNotedSha256, tellsMd5 } from './objectIdentity.ts';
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
  file: { absolutePath: string; size: number; md5: string },
  arrivals: Arrivals,
  signal: AbortSignal,
): Promise<string | null> {
  if (tellsMd5(found) || found.ContentLength !== file.size) return null;
  const isAsNoted = await hasNotedSha256(found, file, signal);
  if (isAsNoted !== undefined) return isAsNoted ? file.md5 : '';
  const folder = dirname(file.absolutePath);
  arrivals.begin(folder);
  const part = uniqueTempPath(folder);
  try {
    return (await fetchWhole(scope, { ...wanted, mode: 0o600 }, part, { signal, onProgress() {} })).md5;
  } finally {
    await removePart(part);
  }
}
