import { isSameETag } from '../../eTags.ts';
import {
  hasOwnVersion,
  keepNullVersion,
  type ObjectHead,
  type oncePerBucket,
  removeLookedAt,
} from '../../objects/index.ts';
import type { Side } from '../transferRun.ts';
import { look } from './isAlike.ts';
import type { PlannedDeletion } from './plannedChanges.ts';

/**
 * Deletes an object of the destination if it is still as it was planned. "gone" means that somebody else has done so, "changed"
 * that it was written since, and stays.
 */
export async function removePlanned(
  side: Side,
  planned: PlannedDeletion,
  isSuspended: Parameters<typeof oncePerBucket>[0],
): Promise<'deleted' | 'gone' | 'changed'> {
  const found = await look(side, planned.key);
  if (!found) return 'gone';
  if (!isAsPlanned(found, planned)) return 'changed';
  const { bucket, prefix = '' } = side.location;
  const address = { bucketName: bucket, key: prefix + planned.key };
  // Its deletion would take the place of an older version.
  if (hasOwnVersion(found) && (await isSuspended(side.client, bucket)))
    await keepNullVersion(side.client, address);
  return (await removeLookedAt(side.client, address, found)) ? 'deleted' : 'changed';
}

function isAsPlanned({ ContentLength, ETag, LastModified }: ObjectHead, planned: PlannedDeletion): boolean {
  const { size, eTag, lastModified } = planned;
  // Answers about one object give its time in whole seconds, the lists of some servers do not.
  const isSameTime =
    !LastModified || lastModified === undefined || Math.abs(LastModified.getTime() - lastModified) < 1000;
  return Boolean(ETag) && ContentLength === size && (!eTag || isSameETag(ETag, eTag)) && isSameTime;
}
