import { open } from 'node:fs/promises';
import { contentMd5, hasOutdatedNotes } from '../../s3/copying/contentChecks.ts';
import { isSameETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { SOURCE_SHA_METADATA, startReading } from '../../transfers/index.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';

const notedMd5 = ({ Metadata }: ObjectHead) => Metadata?.['content-md5']?.toLowerCase();

/**
 * Whether all that an object tells of its content speaks for this one. What was noted about it is not enough where its ETag
 * says otherwise: tools that write an object anew may keep its metadata.
 */
export function remoteBytesProvablyMatch(object: ObjectHead, md5: string, size: number): boolean {
  if (hasOutdatedNotes(object)) return false;
  const evidence = [notedMd5(object), contentMd5(object)].filter(Boolean);
  const { ContentLength = size } = object;
  return ContentLength === size && evidence.length > 0 && evidence.every((found) => found === md5);
}

/** Whether what a sync has noted on an object may belong to earlier content, which somebody has replaced since. */
export function hasDoubtfulNotes(object: ObjectHead, cached: HashCacheEntry | undefined): boolean {
  if (hasOutdatedNotes(object)) return true;
  const noted = notedMd5(object);
  if (!noted || contentMd5(object)) return false;
  return !!cached?.eTag && !isSameETag(object.ETag, cached.eTag) && noted === cached.md5;
}

/** Whether an object still is what its file was last in step with. */
export function isStillSynced(object: ObjectHead, cached: HashCacheEntry): boolean {
  if (cached.eTag && isSameETag(object.ETag, cached.eTag)) return true;
  return !hasDoubtfulNotes(object, cached) && remoteBytesProvablyMatch(object, cached.md5, cached.size);
}

/** Whether an object tells the MD5 of its content, be it right or wrong. */
export const tellsMd5 = (object: ObjectHead) => (contentMd5(object) ?? notedMd5(object)) !== undefined;

/**
 * Whether a file has the bytes that an ordinary upload of this program has noted on an object which tells no MD5. Nothing when
 * none has noted any.
 */
export async function hasNotedSha256(
  found: ObjectHead,
  { absolutePath, size }: { absolutePath: string; size: number },
  signal: AbortSignal,
): Promise<boolean | undefined> {
  const noted = found.Metadata?.[SOURCE_SHA_METADATA]?.toLowerCase();
  if (!noted || tellsMd5(found)) return undefined;
  if (found.ContentLength !== size) return false;
  await using file = await open(absolutePath);
  const { digests } = startReading({ fd: file.fd, length: size, md5: false, sha256: true }, signal);
  return (await digests).sha256 === noted;
}
