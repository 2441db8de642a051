import { isAccessDenied } from '../../../errors/awsErrors.ts';
import { finishCopy } from '../../../s3/copying/copyObject.ts';
import { withS3CopyRetry } from '../../../s3/copying/copyRetry.ts';
import type { CopyTask } from '../../../s3/copying/copyTask.ts';
import { hasSameDescription, hasSameRest } from '../../../s3/copying/isCopyOf.ts';
import { isSameETag } from '../../../s3/eTags.ts';
import { isSameObject, type ObjectHead } from '../../../s3/findObject.ts';
import type { ObjectMove } from './lookAt.ts';
import { moveFailures } from './moveFailures.ts';
import type { MoveStep } from './moveStep.ts';
import { isProof, verifyCopy } from './verifyCopy.ts';

/**
 * Fails unless an object that was at the destination before surely has all that would be lost with the original. Of a folder's
 * marker nothing would.
 */
export async function acceptTwin(move: ObjectMove, source: ObjectHead, found: ObjectHead): Promise<void> {
  if (isItself(move, source, found)) throw moveFailures.isItself();
  const evidence = verifyCopy(source, found);
  if (evidence && isMarker(move.key, source)) return;
  if (!isProof(evidence)) throw moveFailures.isTaken();
  if (!hasSameDescription(source, found) || !(await hasRestOfOriginal(move)))
    throw moveFailures.isTakenByTwin();
}

/** A server that keeps objects as files may take two names for one, such as "Photos" and "photos". */
export function isItself(
  { key, destinationKey }: Pick<ObjectMove, 'key' | 'destinationKey'>,
  source: ObjectHead,
  found: ObjectHead,
): boolean {
  const [one, other] = [key, destinationKey].map((name) => name.normalize().toLowerCase());
  return one === other && isSameObject(source, found);
}

/** Nothing where the user may not know. */
async function hasRestOfOriginal({ client, bucketName, key, destinationKey, readAcl }: ObjectMove) {
  const original = { bucketName, key };
  const twin = { bucketName, key: destinationKey };
  try {
    return await withS3CopyRetry(() => hasSameRest(client, twin, original, readAcl));
  } catch (error) {
    if (isAccessDenied(error)) return undefined;
    throw error;
  }
}

/**
 * Fails unless an object at the destination is the copy that was begun, as far as can be told, and brings that to its end. Its
 * size alone is enough where nothing speaks against it.
 */
export async function acceptBegunCopy(
  move: ObjectMove,
  task: CopyTask,
  found: ObjectHead,
  begun: Pick<MoveStep, 'e'>,
): Promise<void> {
  const { source } = task;
  const evidence = verifyCopy(source, found);
  if (!isProof(evidence) && !isSameETag(source.ETag, begun.e)) throw moveFailures.changedDuringCopy();
  if (!evidence) throw moveFailures.isTakenNow();
  if (!keepsDescription(move.key, source, found)) throw moveFailures.detailsDiffer();
  const lacks = await finishCopy(task, found);
  if (lacks) throw moveFailures.copyLacks(lacks);
  if (!(await keepsRest(move, source))) throw moveFailures.detailsDiffer();
}

/** Whether nothing that the original says of itself is lost with it. */
export function keepsDescription(key: string, original: ObjectHead, copy: ObjectHead): boolean {
  return isMarker(key, original) || hasSameDescription(original, copy);
}

/** Whether a copy has kept the tags, rights and annotations that the user may know. Others may have changed them since. */
export async function keepsRest(move: ObjectMove, original: ObjectHead): Promise<boolean> {
  return isMarker(move.key, original) || (await hasRestOfOriginal(move)) !== false;
}

function isMarker(key: string, { ContentLength }: ObjectHead): boolean {
  return key.endsWith('/') && ContentLength === 0;
}
