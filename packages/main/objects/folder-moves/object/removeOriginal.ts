import { removeLookedAt } from '../../../s3/copying/removeSource.ts';
import { isSameETag } from '../../../s3/eTags.ts';
import { isSameObject, type ObjectHead } from '../../../s3/findObject.ts';
import { keepsDescription, keepsRest } from './acceptObject.ts';
import { keepOlderVersions, lookAtBoth, lookAtKey, type ObjectMove } from './lookAt.ts';
import { moveFailures } from './moveFailures.ts';
import type { MoveStep } from './moveStep.ts';

/**
 * Deletes an original whose copy was verified by an earlier run, perhaps days ago, if both are still as they were then. Answers
 * whether the object has moved: when its copy is gone, it has not.
 */
export async function removeVerified(move: ObjectMove, verified: MoveStep): Promise<boolean> {
  const [copy, original] = await lookAtBoth(move);
  if (original) {
    if (!copy) return false;
    if (!isSameETag(copy.ETag, verified.d)) throw moveFailures.copyChanged();
    if (!isSameETag(original.ETag, verified.e)) throw moveFailures.changedAfterCopy();
    if (!keepsDescription(move.key, original, copy) || !(await keepsRest(move, original)))
      throw moveFailures.detailsDiffer();
    await keepOlderVersions(move, original, copy);
    // All that took its time, and servers other than AWS may overlook that only the original may be deleted.
    const now = move.client.config.isCustomEndpoint ? await lookAtKey(move, move.key) : original;
    if (now && !isSameObject(original, now)) throw moveFailures.changedAfterCopy();
  }
  await removeOriginal(move, verified, original);
  return true;
}

/** Deletes an original that was just looked at. One that is gone already has moved: the answer to its deletion was lost. */
export async function removeOriginal(
  { client, bucketName, key, note }: ObjectMove,
  verified: Omit<MoveStep, 'k'>,
  original: ObjectHead | undefined,
): Promise<void> {
  if (original) {
    if (/^[\s"*]*$/.test(original.ETag ?? '')) throw moveFailures.noETag();
    if (!(await removeLookedAt(client, { bucketName, key }, original))) throw moveFailures.changedAfterCopy();
  }
  note({ ...verified, s: 'deleted' });
}
