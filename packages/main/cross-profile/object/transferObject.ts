/*
 * Brings one object to the destination, or settles that it stays out. Steps noted by earlier runs
 * can end the call at once; otherwise both sides are looked up together. An object found there
 * without this transfer's token is a conflict, which the job's policy and the state seen at review
 * decide. What is not skipped goes on to `carryOver`, and `note` records the progress that a later
 * call reads as `prior`.
 */
import { codedError } from '../../errors/codedError.ts';
import { isSameETag } from '../../s3/eTags.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { destinationKey as destinationKeyOf } from '../destinationKey.ts';
import type { NoteStep, TransferItem } from '../transferItem.ts';
import { hasToken, transferToken } from '../transferMark.ts';
import { isLastStep, type TransferRun } from '../transferRun.ts';
import { carryOver } from './carryOver.ts';
import { findPlace } from './findPlace.ts';
import { lookAt } from './lookAt.ts';
import { sharedBy } from './sharedByRun.ts';
import { dropUploads } from './uploads.ts';

const MAX_CHANGED_SINCE_REVIEW_WARNINGS = 50;

/** Transfers an object as it is. Fails with a reason for the user, and can be called again after any failure. */
export async function transferObject(run: TransferRun, item: TransferItem, note: NoteStep): Promise<void> {
  const { key, prior = [] } = item;
  // An earlier run was ended right after it.
  if (prior.some((step) => isLastStep(run.job, step))) return;
  const [source, { destinationKey, found }] = await Promise.all([
    lookAt(run.source, key),
    findPlace(run, item),
  ]);
  // The token is derived from the job and the key, so a copy left by an earlier attempt is not
  // taken for a conflict.
  const isForeign = found && !hasToken(found, transferToken(run.job, key));
  if (source && isForeign) {
    // A noted copy without its token there now was replaced since, so this fails under every
    // policy, even 'overwrite'.
    if (prior.some(({ s }) => s === 'copied')) throw copyChanged();
    if (isLeftAlone(run, item, source, found)) {
      // Comes before the note: if an abort fails, 'skipped' is not recorded and a later call tries
      // again.
      await dropUploads(run.destination, item, note);
      return note({ k: key, s: 'skipped' });
    }
  }
  await carryOver(run, { key, destinationKey, source, found, prior }, note);
}

/** Whether the user does not want this object of somebody else's to be replaced. */
export function isLeftAlone(
  run: TransferRun,
  { key, reviewedETag }: TransferItem,
  source: ObjectHead,
  found: ObjectHead,
): boolean {
  const { conflictPolicy } = run.job.options;
  if (conflictPolicy === 'skip') return true;
  // Equal times count as not newer, so the source is skipped.
  if (conflictPolicy === 'newer' && timeOf(found) >= timeOf(source)) return true;
  const isReviewed = conflictPolicy === 'overwrite' && reviewedETag !== undefined;
  // A reviewed ETag of null makes whatever is found now a change. Without a review, the time the
  // job began is the limit, except under 'keep-both'.
  const isChanged = isReviewed
    ? reviewedETag === null || !isSameETag(reviewedETag, found.ETag)
    : conflictPolicy !== 'keep-both' && timeOf(found) > Date.parse(run.job.begunAt ?? '');
  // The count is shared by the run and read before it rises: 0 to 49 warn, the 51st change is
  // skipped silently.
  if (isChanged && sharedBy(run).changedSinceReview++ < MAX_CHANGED_SINCE_REVIEW_WARNINGS) {
    const since = isReviewed ? 'review' : 'the transfer began';
    run.warn(
      `Skipped ${destinationKeyOf(run.job, key)}: the destination changed since ${since}, so it was not overwritten.`,
    );
  }
  return isChanged;
}

function timeOf({ LastModified }: ObjectHead): number {
  return LastModified?.getTime() ?? 0;
}

const copyChanged = () =>
  codedError(
    'CopyChanged',
    'The copy at the destination has been changed since it was made; both objects were kept for review.',
  );
