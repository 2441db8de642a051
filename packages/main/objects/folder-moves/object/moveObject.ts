import { AbortMultipartUploadCommand, type S3Client } from '@aws-sdk/client-s3';
import { isMissing } from '../../../errors/awsErrors.ts';
import { createAclReader, oncePerBucket } from '../../../s3/access-rights/accessRights.ts';
import { incompleteCopy } from '../../../s3/copying/copyErrors.ts';
import type { PartLimits } from '../../../s3/copying/copyParts.ts';
import { withS3CopyRetry } from '../../../s3/copying/copyRetry.ts';
import type { Made } from '../../../s3/copying/makeCopy.ts';
import { removeSource } from '../../../s3/copying/removeSource.ts';
import { isSameETag } from '../../../s3/eTags.ts';
import { isSameObject, type ObjectHead } from '../../../s3/findObject.ts';
import { isObjectArchived } from '../../../s3/restoreHeader.ts';
import { isSuspended } from '../../../s3/versioning.ts';
import { folderMovePartLimits } from '../limits.ts';
import { destinationKeyFor, isKeyTooLong } from '../prefixes.ts';
import { acceptBegunCopy, acceptTwin } from './acceptObject.ts';
import { copyToDestination } from './copyToDestination.ts';
import { keepOlderVersions, lookAtBoth, lookAtKey, lookBeforeCopying, type ObjectMove } from './lookAt.ts';
import { moveFailures } from './moveFailures.ts';
import type { MoveStep } from './moveStep.ts';
import { removeOriginal, removeVerified } from './removeOriginal.ts';
import { verifyCopy } from './verifyCopy.ts';

export interface MovedFolder {
  client: S3Client;
  bucketName: string;
  sourcePrefix: string;
  destinationPrefix: string;
  /** The limits that all moves have, unless a test needs smaller ones. */
  limits?: PartLimits | undefined;
}

/**
 * Moves one object. `prior` is its last step in an earlier run; `note` writes down each further one before it is taken. Fails
 * with a reason for the user where the object has to stay, and can be called again after any failure.
 */
export type ObjectMover = (
  key: string,
  prior: MoveStep | undefined,
  note: (step: MoveStep) => void,
) => Promise<void>;

/** Made once for each run: it asks a bucket only once for the settings that decide about copies. */
export function createObjectMover(folder: MovedFolder): ObjectMover {
  const { client, bucketName, sourcePrefix, destinationPrefix, limits = folderMovePartLimits } = folder;
  const run = {
    client,
    bucketName,
    limits,
    readAcl: createAclReader(),
    isSuspended: oncePerBucket(isSuspended),
  };
  return async (key, prior, noteStep) => {
    const destinationKey = destinationKeyFor(key, sourcePrefix, destinationPrefix);
    const note: ObjectMove['note'] = (step) => noteStep({ ...step, k: key });
    const move = { ...run, key, destinationKey, note };
    // The folder's own marker has no place at the bucket's root.
    if (!destinationKey) return note({ s: 'done' });
    const obstacle = destinationKey.startsWith(sourcePrefix)
      ? moveFailures.nested(destinationKey)
      : isKeyTooLong(destinationKey) && moveFailures.keyTooLong();
    if (obstacle) {
      if (await lookAtKey(move, key)) throw obstacle;
      return note({ s: 'done' });
    }
    if (prior?.s === 'verified' && (await removeVerified(move, prior))) return;
    if (prior?.s === 'mpu') await abortUpload(move, prior.u);
    await moveObject(move, prior?.s === 'mpu' || prior?.s === 'copying' ? prior : undefined);
  };
}

async function abortUpload({ client, bucketName, destinationKey }: ObjectMove, UploadId: string | undefined) {
  const upload = { Bucket: bucketName, Key: destinationKey, UploadId };
  try {
    await withS3CopyRetry(() => client.send(new AbortMultipartUploadCommand(upload)));
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
}

/** `begun` is the copy that an earlier run may have made, or not. */
async function moveObject(move: ObjectMove, begun: MoveStep | undefined): Promise<void> {
  const { client, bucketName, key, destinationKey, limits, isSuspended, note } = move;
  const start = await lookBeforeCopying(move);
  if (!start) return note({ s: 'done' });
  const { source, acl, found } = start;
  if (isObjectArchived(source) && !(begun && found)) throw moveFailures.archived(source);
  await keepOlderVersions(move, source, found);

  const task = { client, bucketName, sourceKey: key, destinationKey, source, acl, limits, isSuspended };
  if (found) await (begun ? acceptBegunCopy(move, task, found, begun) : acceptTwin(move, source, found));
  const made = found ?? (await copyToDestination(move, task, begun));
  await replaceOriginal(move, source, made, !!found && !begun);
}

/** Deletes the original once its copy is proven. `wasThere` is whether somebody else has made the copy. */
async function replaceOriginal(
  move: ObjectMove,
  source: ObjectHead,
  made: Made,
  wasThere: boolean,
): Promise<void> {
  const { client, bucketName, destinationKey, note } = move;
  const [copy, original] = await lookAtBoth(move);
  if (!copy) throw moveFailures.copyMissing();
  if (!isSameETag(copy.ETag, made.ETag)) throw moveFailures.isTakenNow();
  const isUnchanged = !!original && isSameObject(source, original);
  const v = verifyCopy(source, copy);
  // Servers other than AWS may overlook that only the object as it was found may be copied.
  if (!v) throw isUnchanged ? moveFailures.copyDiffers() : moveFailures.changedDuringCopy();
  if (made.lacks) {
    // The copy stays where the original has gone meanwhile, or has become another.
    const remove = () => removeSource(client, bucketName, destinationKey, copy).catch(() => false);
    if (!isUnchanged || !(await remove())) throw moveFailures.copyLacks(made.lacks);
    note({ s: 'failed' });
    throw incompleteCopy(made.lacks);
  }
  const verified: Omit<MoveStep, 'k'> = {
    s: 'verified',
    e: source.ETag,
    z: source.ContentLength ?? 0,
    d: copy.ETag,
    v,
    a: wasThere || undefined,
  };
  note(verified);
  if (original && !isUnchanged) throw moveFailures.changedAfterCopy();
  await removeOriginal(move, verified, original);
}
