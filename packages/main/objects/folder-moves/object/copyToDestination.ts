import { hasCode, httpStatusOf, isDefiniteRefusal, isFailedCondition } from '../../../errors/awsErrors.ts';
import { copyWithRights, isCopiedInParts } from '../../../s3/copying/copyObject.ts';
import type { CopyTask } from '../../../s3/copying/copyTask.ts';
import type { Made } from '../../../s3/copying/makeCopy.ts';
import { checkFree } from '../../../s3/writeIfFree.ts';
import { acceptBegunCopy } from './acceptObject.ts';
import { lookAtKey, type ObjectMove } from './lookAt.ts';
import { moveFailures } from './moveFailures.ts';
import type { MoveStep } from './moveStep.ts';

/**
 * Copies an object to its new place if that is free. Where it is not, what is there may be the copy all the same: of a try whose
 * answer was lost, or of the earlier run that had `begun` one.
 */
export async function copyToDestination(
  move: ObjectMove,
  task: CopyTask,
  begun: MoveStep | undefined,
): Promise<Made> {
  const { client, bucketName, destinationKey, note } = move;
  // A copy that was begun may still arrive, of an original that has changed since.
  const step = { e: begun ? begun.e : task.source.ETag, z: task.source.ContentLength ?? 0 };
  note({ ...step, s: 'copying' });
  let writes = 0;
  let hasParts = false;
  const beforeWriting = async () => {
    // Before the first try somebody has just looked, unless parts were copied since.
    const isLookedAt = ++writes === 1 && !isCopiedInParts(task);
    if (client.config.isCustomEndpoint && !isLookedAt) await checkFree(client, bucketName, destinationKey);
    return { IfNoneMatch: '*' } as const;
  };
  const onUpload = (u: string | undefined) => {
    hasParts = !!u;
    if (u) note({ ...step, s: 'mpu', u });
  };
  let refusal: unknown;
  let isNothingMade = false;
  try {
    const made = await copyWithRights({ ...task, mustBeWhole: true, beforeWriting, onUpload });
    if (made.ETag && !made.isUnsure) return made;
  } catch (error) {
    isNothingMade = !begun && writes < 2 && isRefusal(error);
    // Whatever comes to the destination later is then not taken for the copy.
    if (isNothingMade && !hasParts) note({ s: 'failed' });
    if (!isFailedCondition(error)) throw error;
    refusal = error;
  }
  const found = await lookAtKey(move, destinationKey);
  if (!found && httpStatusOf(refusal) === 412) throw moveFailures.changedBeforeCopy();
  if (!found) throw refusal ?? moveFailures.copyMissing();
  if (isNothingMade) throw moveFailures.isTakenNow();
  await acceptBegunCopy(move, task, found, step);
  return found;
}

/** Whether an error says that nothing was made of a copy, unless by a try before. */
function isRefusal(error: unknown): boolean {
  const said = error instanceof Error ? (error.cause ?? error) : error;
  return isFailedCondition(error) || hasCode(error, 'IncompleteCopy') || isDefiniteRefusal(said);
}
