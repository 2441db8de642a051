/*
 * Asks before emptying a bucket, then follows the work in a store that lives outside the dialog.
 * Because the progress is read from that store by bucket, closing the dialog doesn't lose it, and
 * opening it again shows the current state. While the work runs, the question, its warnings and
 * its lookups give way to the progress. Completion closes the dialog, whereas a failure stays
 * until the user closes it.
 */
import { useEffect, useEffectEvent } from 'react';
import { useConnectionKey } from '../../connections/index.ts';
import { goesOnNote } from '../../text/goesOnNote.ts';
import { ConfirmDialog, InlineNotice, Progress } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { UnfinishedWork, useUnfinishedWork } from '../delete/UnfinishedWork.tsx';
import { describeEmptied } from './describeEmptied.ts';
import { EmptyingConsequences } from './EmptyingConsequences.tsx';
import {
  type BucketEmptying,
  emptyingBucketsStore,
  forgetEmptying,
  placeOf,
  useBucketEmptying,
} from './emptyingBucketsStore.ts';
import { useBucketContents } from './useBucketContents.ts';
import { useEmptyBucket } from './useEmptyBucket.ts';

/**
 * Kept outside the component so that the hook gets the same object on each render.
 */
const wholeBucket = { prefixes: [''] };

/** Deletes everything in a bucket when the user agrees, and shows how far that is. It can be closed meanwhile. */
export function EmptyBucketDialog({
  bucketName,
  isOpen,
  onOpenChange,
}: Pick<ToolDialogProps, 'bucketName' | 'isOpen' | 'onOpenChange'>) {
  const isReadOnly = useReadOnlyProfileGuard();
  const empty = useEmptyBucket();
  const emptying = useBucketEmptying(bucketName);
  // Completion counts as running here, so that the question doesn't flash up again in the moment
  // before the dialog closes.
  const isRunning = emptying?.state === 'running' || emptying?.state === 'completed';
  // Neither unfinished work nor contents are looked up during the emptying, when the question they
  // belong to isn't shown.
  const obstacle = useUnfinishedWork(bucketName, wholeBucket, isOpen && !isRunning);
  const contents = useBucketContents(bucketName, isOpen && !isRunning);

  const place = placeOf(useConnectionKey().connection, bucketName);
  // Tells the store which bucket's emptying is on screen. The cleanup clears this on closing, on
  // unmounting and before another place is set.
  useEffect(() => {
    if (!isOpen) return;
    emptyingBucketsStore.setState({ shownPlace: place });
    return () => emptyingBucketsStore.setState({ shownPlace: undefined });
  }, [isOpen, place]);

  // As an effect event it calls the latest onOpenChange without being a dependency, so a new
  // callback from the parent doesn't run the closing effect again.
  const close = useEffectEvent(() => onOpenChange(false));
  const isCompleted = emptying?.state === 'completed';
  useEffect(() => {
    if (isCompleted) close();
  }, [isCompleted]);

  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={(next) => {
        // Forgetting needs both the place and the emptying that was shown. Running work isn't
        // forgotten, so it can go on in the background.
        onOpenChange(next);
        // The failure has been read.
        if (emptying?.state === 'failed') forgetEmptying(place, emptying);
      }}
      title={isRunning ? `Emptying "${bucketName}"` : `Empty "${bucketName}"?`}
      description={isRunning ? goesOnNote : <EmptyingConsequences {...contents} />}
      confirmLabel="Empty"
      confirmAriaLabel="Empty bucket"
      pendingLabel="Emptying..."
      backgroundLabel="Continue in background"
      isPending={isRunning}
      confirmDisabled={isReadOnly || obstacle !== undefined}
      onConfirm={() => void empty(bucketName, contents.total)}
    >
      {obstacle && !isRunning && <UnfinishedWork reason={obstacle} onLeave={() => onOpenChange(false)} />}
      {isRunning && <EmptyingProgress emptying={emptying} />}
      {emptying?.state === 'failed' && (
        <InlineNotice variant="danger" title="Failed to empty bucket">
          {emptying.reason}
        </InlineNotice>
      )}
      {isReadOnly && !isRunning && <ReadOnlyReason what="emptying buckets" />}
    </ConfirmDialog>
  );
}

/**
 * Shows a bar only if a total is known. With 50 of 200 deleted it stands at 25; with 250 deleted
 * of a counted 200 it disappears, and the words alone tell the progress.
 */
function EmptyingProgress({ emptying }: { emptying: BucketEmptying }) {
  const { state, deleted, abortedUploads, total = 0 } = emptying;
  // Aborted uploads count as a beginning too, as a bucket may hold nothing but those.
  const hasBegun = deleted + abortedUploads > 0;
  return (
    <div role="status" className="flex flex-col gap-2">
      {/* More may have been uploaded since it was counted. */}
      {deleted <= total && total > 0 && <Progress aria-label="Deleted" value={(100 * deleted) / total} />}
      <p className="tabular-nums">
        {state === 'completed'
          ? 'Completed!'
          : hasBegun
            ? describeEmptied(emptying)
            : 'Starting empty operation...'}
      </p>
    </div>
  );
}
