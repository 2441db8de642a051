/*
 * Asks before deleting a bucket, after counting what it holds. A count above zero, or a refusal by
 * S3, turns the question into a notice that leads to the tool for emptying. The count is only a
 * help to the user, since S3 has the last word: if counting fails, deletion may still be tried.
 * Each outcome of the deletion ends either in closing the dialog or in an error toast with the
 * dialog left open.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useBucketContentsCount, VERSION_COUNT_LIMIT } from '../../bucket-settings/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { ConfirmDialog, InlineNotice, NoticeButton, useToast } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { refreshBucketList } from '../bucket-list/bucketListStore.ts';
import { useDeleteBucket } from './useDeleteBucket.ts';

/** Deletes a bucket when the user agrees. One that holds anything leads to its emptying instead. */
export function DeleteBucketDialog({
  bucketName,
  isOpen,
  onOpenChange,
  openTool,
}: Pick<ToolDialogProps, 'bucketName' | 'isOpen' | 'onOpenChange' | 'openTool'>) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  const remove = useDeleteBucket();
  // Counts only while the dialog is open.
  const reading = useBucketContentsCount(bucketName, { enabled: isOpen });
  // What the last look has found may have changed since.
  const count = reading.isSuccess && !reading.isFetching ? reading.data : undefined;
  // Remembers S3's refusal apart from the count, because the count may have been zero or unknown
  // when S3 found something.
  const [wasRefused, setRefused] = useState(false);
  const isNotEmpty = wasRefused || isAnything(count);

  // One deletion runs at a time, so a double click sends a single request.
  const { run: confirm, isPending } = useSingleFlight(async () => {
    try {
      await remove(bucketName);
      onOpenChange(false);
    } catch (error) {
      // Only a RequestFailure carries a code. Any other error gives undefined, and so is treated
      // as a plain failure.
      const code = error instanceof RequestFailure ? error.code : undefined;
      const isRefused = code === 'BucketNotEmpty';
      // Set to false as well, so that a later failure of another kind takes back an earlier
      // refusal.
      setRefused(isRefused);
      // The bucket may be gone all the same.
      if (!isRefused) void refreshBucketList();
      // A refusal gets instructions on what to do next, while other failures show their reason,
      // with the code appended where there is one.
      push({
        variant: 'error',
        duration: 5_000,
        ...(isRefused
          ? {
              title: 'Bucket Not Empty',
              message: `Cannot delete bucket '${visibleName(bucketName)}' because it isn't empty. Empty it first, then delete it.`,
            }
          : {
              title: 'Failed to Delete Bucket',
              message: `${messageOf(error, 'Failed to delete bucket.')}${code ? ` (Code: ${code})` : ''}`,
            }),
      });
    }
  });

  // Delete is disabled while counting, when something was found or refused, and on a read-only
  // profile. A failed count doesn't disable it.
  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      title={`Delete "${bucketName}"?`}
      description={
        <div className="flex flex-col gap-2">
          {!isNotEmpty && <p>{describeLook(reading)}</p>}
          <p>
            This action <strong>cannot be undone</strong>.
          </p>
        </div>
      }
      confirmLabel="Delete"
      pendingLabel="Deleting..."
      overlayMessage="Deleting bucket..."
      isPending={isPending}
      confirmDisabled={isReadOnly || isNotEmpty || reading.isFetching}
      onConfirm={confirm}
    >
      {isNotEmpty && (
        <InlineNotice
          variant="warning"
          title={`This bucket isn't empty: it still holds ${describeContents(count)}.`}
        >
          Delete bucket deletes only an empty bucket. Empty it first (Empty bucket deletes every object,
          version and delete marker and aborts incomplete multipart uploads), then delete the bucket.
          <NoticeButton disabled={isPending} onClick={() => openTool('empty-bucket', { bucketName })}>
            Empty first…
          </NoticeButton>
        </InlineNotice>
      )}
      {isReadOnly && <ReadOnlyReason what="deleting buckets" />}
    </ConfirmDialog>
  );
}

/** What is counted of a bucket's content. */
type Count = { versions: number; deleteMarkers: number; complete: boolean } | undefined;

/**
 * An unknown count is not taken as content. Delete markers count like versions: 0 versions and 1
 * marker already make the bucket non-empty. As a type guard it also lets callers read the count's
 * fields without a further check.
 */
function isAnything(count: Count): count is NonNullable<Count> {
  return count !== undefined && count.versions + count.deleteMarkers > 0;
}

/**
 * Fetching is tested first, so that a repeated look shows as a check in progress and not as the
 * error of the look before.
 */
function describeLook({ isFetching, isError }: { isFetching: boolean; isError: boolean }): string {
  if (isFetching) return 'Checking whether the bucket is empty…';
  return isError
    ? "Corvane couldn't check whether this bucket is empty. S3 deletes it only if it is empty; otherwise nothing is deleted and you can empty it first."
    : 'This will permanently remove the bucket.';
}

function describeContents(count: Count): string {
  // S3 refuses to delete the bucket though nothing was counted.
  if (!isAnything(count)) return 'objects';
  // The count stopped early, so the two numbers are only a lower bound and aren't told apart: 900
  // versions and 100 markers read as “more than 1,000”.
  if (!count.complete)
    return `more than ${formatCount(VERSION_COUNT_LIMIT)} stored object versions and delete markers`;
  // With 3 versions and 1 marker this gives “3 stored object versions and 1 delete marker”;
  // without markers the second half is dropped.
  const versions = pluralizeCount(count.versions, 'stored object version');
  return count.deleteMarkers > 0
    ? `${versions} and ${pluralizeCount(count.deleteMarkers, 'delete marker')}`
    : versions;
}
