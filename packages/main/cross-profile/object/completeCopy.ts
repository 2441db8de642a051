/*
 * Settles which tags a copy is to have, and afterwards supplies what did not come along with the
 * copying. Where tags would be lost, a move fails, while a plain copy goes on without them. What
 * one object reveals about either side is kept in the state shared by the run, so that later
 * objects need not find it out again.
 */
import type { Tag } from '@aws-sdk/client-s3';
import { httpStatusOf, isDefiniteRefusal, isNotImplemented } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { copyAnnotations } from '../../s3/copying/copyAnnotations.ts';
import { incompleteCopy } from '../../s3/copying/copyErrors.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { restoreLostTags } from '../../s3/copying/losableTags.ts';
import { askForTags } from '../../s3/copying/readTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { removesOriginals, type TransferRun } from '../transferRun.ts';
import type { Carriage } from './carriage.ts';
import { findIgnored } from './sendKnown.ts';
import { sharedBy } from './sharedByRun.ts';

const tagsWarning = 'The destination does not keep tags: objects arrive without them.';

/** The tags that a copy is to have. An object that is to move stays where it is if they cannot be had. */
export async function readWantedTags(run: TransferRun, key: string, versionId?: string): Promise<Tag[]> {
  const shared = sharedBy(run);
  if (!run.job.options.preserveTags || !shared.sourceHasTags) return [];
  const { client, location } = run.source;
  const isMove = removesOriginals(run.job);
  let tags: Tag[];
  try {
    // Only a definite refusal counts as tags that cannot be had; other errors are thrown on, so
    // that a passing fault does not cost a copy its tags. A source that does not know tags at all
    // counts as having none, which lets even a move go on, and later objects are not asked for
    // theirs.
    tags = await withS3CopyRetry(() => askForTags(client, { bucketName: location.bucket, key }, versionId));
  } catch (error) {
    // S3 says 405 of the tags of an object that was just deleted.
    if (isNotImplemented(error)) shared.sourceHasTags = httpStatusOf(error) === 405;
    else if (!isDefiniteRefusal(error)) throw error;
    else if (isMove) throw incompleteCopy(`its tags, which could not be read (${messageOf(error)})`);
    else run.warn('Tags of some objects could not be read: these arrive without them.');
    return [];
  }
  if (!tags.length || !shared.lacking.has(tagsWarning)) return tags;
  if (isMove) throw incompleteCopy('its tags, which the destination does not keep');
  return [];
}

/** Gives a copy what has not come along with it. */
export async function completeCopy(carriage: Carriage, copy: ObjectHead, isWhole: boolean): Promise<void> {
  const { run, key, versionId, destinationKey } = carriage;
  const isMove = removesOriginals(run.job);
  const place = { bucketName: run.destination.location.bucket, key: destinationKey };
  const { client } = run.destination;
  // Servers other than AWS may take a request and leave out part of it, so the finished copy is
  // compared with what was wanted.
  if (client.config.isCustomEndpoint) {
    try {
      await restoreLostTags(client, place, await carriage.tags(), copy);
    } catch (error) {
      if (!isNotImplemented(error)) throw error;
      // Remembered before a move fails here, so that `readWantedTags` can tell for the next
      // objects.
      sharedBy(run).lacking.add(tagsWarning);
      if (isMove) throw copyLacks('its tags, which the destination does not keep');
      run.warn(tagsWarning);
    }
    // Unlike missing tags, this fails a plain copy as well.
    const ignored = findIgnored(carriage, copy);
    if (ignored) throw copyLacks(ignored);
  }
  // Annotations are carried only for a move, and only where the write did not bring everything
  // already. Anything still lacking stops the move before its original is deleted.
  if (!isMove || isWhole) return;
  const original = { client: run.source.client, bucketName: run.source.location.bucket, key, versionId };
  const lacks = await copyAnnotations(original, { client, ...place, ...copy });
  if (lacks) throw copyLacks(lacks);
}

const copyLacks = (what: string) =>
  codedError('IncompleteCopy', `The object was copied without ${what}; the original was kept.`);
