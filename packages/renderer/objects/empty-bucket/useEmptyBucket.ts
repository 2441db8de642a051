import type { Emptying } from '@corvane/bridge/objects/emptyBucket.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useQueryClient } from '@tanstack/react-query';
import type { Refusal } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useConnectionKey } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { UNTIL_CLOSED, useToast } from '../../ui/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { listingsOf } from '../listing/cachedListings.ts';
import {
  type BucketEmptying,
  emptyingBucketsStore,
  forgetEmptying,
  placeOf,
} from './emptyingBucketsStore.ts';

/**
 * Deletes all that a bucket holds, which goes on whatever the window shows meanwhile. How far it is stands in
 * `emptyingBucketsStore`; the end is told by a toast, or by the bucket's dialog if that is open.
 */
export function useEmptyBucket() {
  const { push } = useToast();
  const queryClient = useQueryClient();
  const { connection } = useConnectionKey();
  const empty = useChange({
    request: (bucketName: string) => api.emptyBucket({ bucketName, abortMultipartUploads: true }),
    reason: describeRemains,
    touches: (bucketName) => [
      ...listingsOf(bucketName),
      ['bucketContentsCount', bucketName],
      ['emptyBucketMultipartCount', bucketName],
    ],
  });

  /** Empties a bucket. `total` is how much it holds, when that was counted to its end. */
  return async (bucketName: string, total?: number): Promise<void> => {
    const place = placeOf(connection, bucketName);
    const { emptyingBuckets, setEmptyingBucket } = emptyingBucketsStore.getState();
    if (emptyingBuckets.get(place)?.state === 'running') return;

    let emptying: BucketEmptying = { state: 'running', deleted: 0, abortedUploads: 0, total };
    const tell = (news: Partial<BucketEmptying>) => {
      emptying = { ...emptying, ...news };
      setEmptyingBucket(place, emptying);
    };
    tell({});
    const endProgress = api.onEmptyBucketProgress(({ bucketName: name, ...counts }) => {
      if (name === bucketName) tell(counts);
    });
    try {
      const { deleted, abortedUploads = 0, uploadsNote } = await empty(bucketName);
      // The objects would show once more before the bucket is listed again.
      queryClient.removeQueries({ queryKey: ['bucketObjects', bucketName], type: 'inactive' });
      inspectorStore.getState().forgetRecents(bucketName);
      tell({ state: 'completed', deleted, abortedUploads });
      forgetEmptying(place, emptying);
      const sentences = [
        `Deleted ${pluralizeCount(deleted, 'object')} from "${visibleName(bucketName)}".`,
        abortedUploads > 0 && `Aborted ${pluralizeCount(abortedUploads, 'incomplete multipart upload')}.`,
        uploadsNote,
      ];
      push({ variant: 'success', title: 'Bucket emptied', message: sentences.filter(Boolean).join(' ') });
    } catch (error) {
      queryClient.removeQueries({ queryKey: ['bucketObjects', bucketName], type: 'inactive' });
      const reason = messageOf(error, 'Unknown error. Please try again.');
      tell({ state: 'failed', reason });
      if (emptyingBucketsStore.getState().shownPlace === place) return;
      push({
        variant: 'error',
        title: 'Failed to empty bucket',
        message: `${visibleName(bucketName)}: ${reason}`,
        duration: UNTIL_CLOSED,
      });
    } finally {
      endProgress();
    }
  };
}

/** What was refused is counted in the reason itself, but not what was deleted before the whole run failed. */
function describeRemains({ error, deleted, failed }: Refusal<Emptying>): string {
  const reason = error || 'Unknown error emptying bucket.';
  return deleted && failed === undefined
    ? `${formatCount(deleted)} object(s) were deleted. ${reason}`
    : reason;
}
