/*
 * Starts a bucket-wide storage class change and records its course in `classChangesStore`, so that
 * it can be followed after the dialog has gone. The returned function subscribes to progress,
 * sends the change through its review, and writes running, progress and end states under the
 * bucket's `place`. The end is also told by a toast, worded by `describeEnd`. Refusals leave the
 * store as it was.
 */
import type { StorageClassChange } from '@corvane/bridge/cost/storageClass.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { explainFailure } from '../../failures/index.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { type ToastRequest, UNTIL_CLOSED, useToast } from '../../ui/index.ts';
import type { OpenTool } from '../../window/index.ts';
import { storageClassLabel } from '../storageClassLabel.ts';
import { type ClassChange, classChangesStore, setClassChange, useClassChange } from './classChangesStore.ts';

/** Moves all objects of a bucket to another storage class, which goes on whatever the window shows meanwhile. */
export function useChangeStorageClass(bucketName: string, openTool: OpenTool) {
  const { push } = useToast();
  const { place } = useClassChange(bucketName);
  const send = useChange({
    // `onStart` is called from within the request and not before `send`: a review declined before
    // that point leaves no entry marked as running, which nothing would clear.
    request: async ({ storageClass, onStart }: { storageClass: string; onStart: () => void }) => {
      onStart();
      // A reply with `updatedCount` becomes a success even if objects failed, so the caller gets
      // the per-object details instead of a bare error.
      const reply = await api.updateBucketStorageClass(bucketName, storageClass);
      return 'updatedCount' in reply ? { success: true as const, outcome: reply } : reply;
    },
    reason: 'Storage class transition failed. Refresh analysis before trying again.',
    // Both readings are out of date once objects change class; the first key has to match the one
    // in `useBucketStorageAnalysis`.
    touches: () => [
      ['bucketStorageAnalysis', bucketName],
      ['bucketObjects', bucketName],
    ],
    name: 'Storage class transition',
    review: ({ storageClass }) => ({
      operation: 's3-copy',
      resource: `s3://${bucketName} (every object not already in ${storageClass})`,
      permissions: [
        's3:ListBucket',
        's3:GetObject',
        's3:PutObject',
        's3:GetObjectTagging',
        's3:PutObjectTagging',
      ],
      details: [
        `Copies each object in place with storage class ${storageClass} (up to 100,000 objects; objects over 5 GB are skipped).`,
        'Each object costs one CopyObject request plus one or two GetObjectTagging requests, and the copy resets its age for lifecycle rules.',
        'Objects moved out of a class before its minimum storage duration are billed for the remaining days.',
      ],
    }),
  });

  return async (storageClass: string): Promise<void> => {
    // Asks the store itself and not a rendered value, so a change that began since the last render
    // is noticed as well.
    if (classChangesStore.getState().changes.get(place)?.isRunning) return;
    // Replaces the whole entry, so a new state drops the old progress, outcome or reason unless it
    // is passed again.
    const tell = (news: Omit<ClassChange, 'storageClass'>) =>
      setClassChange(place, { storageClass, ...news });
    const action = {
      label: 'Show details',
      onClick: () => openTool('storage-class', { bucketName, tab: 'transition' }),
    };
    // Subscribed before sending, so early progress is not missed. Messages name their bucket, and
    // those for another one are ignored.
    const endProgress = api.onStorageClassUpdateProgress(({ bucketName: name, ...progress }) => {
      if (name === bucketName) tell({ isRunning: true, progress });
    });
    try {
      const { outcome } = await send({ storageClass, onStart: () => tell({ isRunning: true }) });
      // Anything short of a full success keeps the toast open and adds the button that leads to
      // the details.
      const isClean = outcome.success && !outcome.losses && !outcome.tagMismatchCount;
      tell({ isRunning: false, outcome });
      push({
        ...describeEnd(bucketName, storageClass, outcome),
        ...(!isClean && { duration: UNTIL_CLOSED, action }),
      });
    } catch (error) {
      if (error instanceof ReviewDeclined) return;
      const reason = explainFailure(error);
      tell({ isRunning: false, reason });
      const title = 'Failed to update storage class';
      push({
        variant: 'error',
        title,
        message: `${visibleName(bucketName)}: ${reason}`,
        duration: UNTIL_CLOSED,
      });
    } finally {
      // Also runs when the review is declined. A listener left behind would mark the bucket as
      // running again on the next message for it.
      endProgress();
    }
  };
}

/**
 * The worst result wins: failed objects come before lost tags or other losses, and only then is it
 * a success. With 3 updated, 2 errors and 1 tag mismatch, the toast tells 3 and 2 and leaves the
 * mismatch to the dialog. Without errors, 1 mismatch and 2 losses are told as 3.
 */
function describeEnd(bucketName: string, storageClass: string, outcome: StorageClassChange): ToastRequest {
  const { errors = [], updatedCount, losses, tagMismatchCount } = outcome;
  const name = visibleName(bucketName);
  const label = storageClassLabel(storageClass);
  if (errors.length > 0)
    return {
      variant: 'error',
      title: 'Failed to update storage class',
      message: `${name}: objects updated: ${formatCount(updatedCount)}; failed: ${formatCount(errors.length)}.`,
    };
  if (tagMismatchCount || losses)
    return {
      variant: 'info',
      title: 'Transition complete',
      message: `Objects in ${name} copied to ${label}, but ${formatCount(tagMismatchCount + (losses?.length ?? 0))} lost or changed something. Review them.`,
    };
  return {
    variant: 'success',
    title: 'Transition complete',
    message: `Objects in ${name} copied in place to ${label}.`,
  };
}
