import { DeleteObjectCommand } from '@aws-sdk/client-s3';
import { isFailedCondition } from '../../errors/awsErrors.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { lookBeforeRepeating } from '../../s3/copying/lookBeforeRepeating.ts';
import { type Found, markDeleted } from '../../s3/markDeleted.ts';
import { keepNullVersion } from '../../s3/versioning.ts';
import type { Piece } from '../object/carryOver.ts';
import { destinationChanged } from '../object/commit.ts';
import type { NoteStep } from '../transferItem.ts';
import { removesOriginals, type Side, type TransferRun } from '../transferRun.ts';
import { type OwnEnd, readEnd } from './ownEnd.ts';

interface Deletion extends Omit<Piece, 'source' | 'found'> {
  versionId: string;
}

/** Brings a delete marker across, once, and deletes the original where it is to move. Answers how the destination ends then. */
export async function carryDeletion(
  { job, source, destination }: TransferRun,
  { key, versionId, destinationKey, prior }: Deletion,
  end: OwnEnd,
  note: NoteStep,
): Promise<OwnEnd> {
  const hasArrived = prior.some(({ v, s }) => v === versionId && s === 'copied');
  if (!hasArrived) {
    const place = { bucketName: destination.location.bucket, key: destinationKey };
    const find = () => expectEnd(destination, destinationKey, end);
    await markDeleted(() => destination.client, place, find).catch((error) => {
      throw isFailedCondition(error) ? destinationChanged() : error;
    });
    note({ k: key, v: versionId, s: 'copied' });
  }
  if (removesOriginals(job)) {
    await removeMarker(source, key, versionId);
    note({ k: key, v: versionId, s: 'removed' });
  }
  return hasArrived ? end : { ...end, deletions: end.deletions + 1 };
}

/** Whether the next delete marker is still to be made, as the answer to an earlier try may be lost. */
async function expectEnd(destination: Side, key: string, { copy, deletions }: OwnEnd): Promise<Found> {
  const now = await readEnd(destination, key);
  // Ceph keeps one of several in a row.
  if (now.versionId !== copy?.VersionId || (deletions && !now.deletions)) throw destinationChanged();
  return { isThere: now.deletions === deletions, condition: deletions ? {} : { IfMatch: copy?.ETag } };
}

async function removeMarker({ client, location }: Side, key: string, versionId: string): Promise<void> {
  const command = new DeleteObjectCommand({ Bucket: location.bucket, Key: key, VersionId: versionId });
  if (versionId === 'null') {
    // While a bucket keeps no new versions, whatever is written gets this id.
    const look = () => keepNullVersion(client, { bucketName: location.bucket, key });
    await withS3CopyRetry(look);
    command.middlewareStack.use(lookBeforeRepeating(look));
  }
  await withS3CopyRetry(() => client.send(command));
}
