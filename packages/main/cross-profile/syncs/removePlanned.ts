import { isSameETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import type { isSuspended } from '../../s3/versioning.ts';
import { removeUnchanged } from '../removeUnchanged.ts';
import type { Side } from '../transferRun.ts';
import { keyIn, look } from './isAlike.ts';
import type { PlannedDeletion } from './plannedChanges.ts';

/**
 * Deletes an object of the destination if it is still as it was planned. "gone" means that somebody else has done so, "changed"
 * that it was written since, and stays.
 */
export async function removePlanned(
  side: Side,
  planned: PlannedDeletion,
  isBucketSuspended: typeof isSuspended,
): Promise<'deleted' | 'gone' | 'changed'> {
  const found = await look(side, planned.key);
  if (!found) return 'gone';
  if (!isAsPlanned(found, planned)) return 'changed';
  const isGone = await removeUnchanged(side, keyIn(side, planned.key), found, isBucketSuspended);
  return isGone ? 'deleted' : 'changed';
}

function isAsPlanned({ ContentLength, ETag, LastModified }: ObjectHead, planned: PlannedDeletion): boolean {
  const { size, eTag, lastModified } = planned;
  // Answers about one object give its time in whole seconds, the lists of some servers do not.
  const isSameTime =
    !LastModified || lastModified === undefined || Math.abs(LastModified.getTime() - lastModified) < 1000;
  return Boolean(ETag) && ContentLength === size && (!eTag || isSameETag(ETag, eTag)) && isSameTime;
}
