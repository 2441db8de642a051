import type { S3Client } from '@aws-sdk/client-s3';
import { inLanes } from '../../async/inLanes.ts';
import { extractAwsErrorCode, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { createAclReader, oncePerBucket } from '../../s3/access-rights/accessRights.ts';
import { incompleteCopy } from '../../s3/copying/copyErrors.ts';
import { copyWithRights } from '../../s3/copying/copyObject.ts';
import type { Made } from '../../s3/copying/makeCopy.ts';
import { readSource } from '../../s3/copying/readSource.ts';
import { removeLookedAt } from '../../s3/copying/removeSource.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { hasOwnVersion, isSuspended, keepNullVersion } from '../../s3/versioning.ts';
import { DriveError } from './driveError.ts';

/** An object that gets another key. */
interface KeyChange {
  from: string;
  to: string;
  /** Of the content that is meant; whatever is there unless given. */
  eTag?: string | undefined;
}

/** How many objects are dealt with at once. */
const lanes = 8;

interface MovedKey extends KeyChange {
  source: ObjectHead;
  copy: ObjectHead;
}

export interface Move {
  client: S3Client;
  bucketName: string;
}

export interface MoveOutcome {
  moved: MovedKey[];
  /** Those that somebody has changed meanwhile: they are at their old place, too. */
  kept: MovedKey[];
}

/**
 * Copies objects to free keys, and deletes the originals once all copies are there. When one cannot be made, or no original be
 * deleted, the copies go again that are still as they were made.
 */
export async function moveKeys(move: Move, changes: readonly KeyChange[]): Promise<MoveOutcome> {
  const { client, bucketName } = move;
  const copy = createCopier(move);
  const moved: MovedKey[] = [];
  const failures: unknown[] = [];
  // What is under way when something fails is waited for.
  await inLanes(lanes, changes, async (change) => {
    if (failures.length > 0) return;
    await copy(change).then(
      (made) => moved.push(made),
      (error) => failures.push(error),
    );
  });
  if (failures.length === 0) {
    const kept: MovedKey[] = [];
    await inLanes(lanes, moved, async (object) => {
      const isGone = await removeLookedAt(client, { bucketName, key: object.from }, object.source).catch(
        (error) => void failures.push(error),
      );
      if (!isGone) kept.push(object);
    });
    // Where an answer was lost, the copy may be all that is left.
    const isRefused = failures.length === changes.length && failures.every(isDefiniteRefusal);
    if (!isRefused || changes.length === 0) return { moved, kept };
  }
  await inLanes(lanes, moved, ({ to, copy }) =>
    removeLookedAt(client, { bucketName, key: to }, copy).catch((error) =>
      console.warn('[nativeDrive] a copy was left behind', to, extractAwsErrorCode(error)),
    ),
  );
  throw failures[0];
}

/** Asks a bucket only once for the settings that decide about copies. */
function createCopier({ client, bucketName }: Move): (change: KeyChange) => Promise<MovedKey> {
  const readAcl = createAclReader();
  const hasRest = oncePerBucket(isSuspended);
  return async (change) => {
    const { from: sourceKey, to: destinationKey, eTag } = change;
    const { source, acl } = await readSource(client, { bucketName, key: sourceKey }, readAcl);
    if (eTag && !isSameETag(eTag, source.ETag))
      throw new DriveError('CONFLICT', 'Someone else changed this item; it was not renamed.');
    if (await hasRest(client, bucketName)) {
      await keepNullVersion(client, { bucketName, key: destinationKey });
      if (hasOwnVersion(source)) await keepNullVersion(client, { bucketName, key: sourceKey });
    }
    const place = { client, bucketName, sourceKey, destinationKey };
    const made = await copyWithRights({
      ...{ ...place, source, acl, failIfExists: true, mustBeWhole: true },
      isSuspended: hasRest,
    });
    const copy = await findCopy(place, source, made);
    if (!made.lacks) return { ...change, source, copy };
    await removeLookedAt(client, { bucketName, key: destinationKey }, copy);
    throw incompleteCopy(made.lacks);
  };
}

/** The copy as it was made. */
async function findCopy(
  { client, bucketName, destinationKey }: Move & { destinationKey: string },
  source: ObjectHead,
  made: Made,
): Promise<ObjectHead> {
  const copy = await findObject(client, bucketName, destinationKey);
  const isOwn = copy && copy.ContentLength === source.ContentLength && isSameETag(copy.ETag, made.ETag);
  if (isOwn && !made.isUnsure) return copy;
  throw new DriveError('CONFLICT', 'Someone else used the new name at the same moment; it was not renamed.');
}
