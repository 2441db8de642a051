import { isSameETag } from '../../eTags.ts';
import { contentMd5, type ObjectHead } from '../../objects/index.ts';
import type { HashCacheEntry } from '../store/hashCaches.ts';

/**
 * Whether all that an object tells of its content speaks for this one. What was noted about it is not enough where its ETag
 * says otherwise: tools that write an object anew may keep its metadata.
 */
export function remoteBytesProvablyMatch(
  object: ObjectHead | undefined,
  md5: string | undefined,
  size?: number,
): boolean {
  if (!object || !md5) return false;
  const evidence = [object.Metadata?.['content-md5']?.toLowerCase(), contentMd5(object)].filter(Boolean);
  const hasSize = size === undefined || object.ContentLength === undefined || object.ContentLength === size;
  return hasSize && evidence.length > 0 && evidence.every((found) => found === md5.toLowerCase());
}

/** Whether an object still is what its file was last in step with. */
export function isStillSynced(object: ObjectHead, { eTag, md5, size }: HashCacheEntry): boolean {
  if (eTag && isSameETag(object.ETag, eTag)) return true;
  // It was written since: then what is noted of the synced content may only have been kept.
  const isProven = !eTag || contentMd5(object) !== undefined;
  return isProven && remoteBytesProvablyMatch(object, md5, size);
}
