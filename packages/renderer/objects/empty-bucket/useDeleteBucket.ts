/*
 * Deletes a bucket on the server, then clears what the window remembers of it and brings the
 * bucket list up to date. The local traces go first, so the bucket disappears before the slower
 * reading of the list begins. A failed reading is told by a toast of its own and does not undo the
 * deletion.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useQueryClient } from '@tanstack/react-query';
import { connectionKey, credentialsStore } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { forgetAccessEdits, inspectorStore } from '../../window/index.ts';
import { refreshBucketList } from '../bucket-list/bucketListStore.ts';
import { forgetBucket } from '../bucket-list/forgetBucket.ts';
import { forgetUnlisted } from '../bucket-list/unlistedBuckets.ts';

/** Deletes an empty bucket. It leaves the connection's list at once, and that is read again then. */
export function useDeleteBucket() {
  const { push } = useToast();
  const queryClient = useQueryClient();

  const synchronize = async (bucketName: string) => {
    // Remembered because the user may switch connections while the list is being read.
    const connection = connectionKey();
    leaveOut(bucketName);
    const failure = await refreshBucketList();
    // The list in the store now belongs to another connection, where a bucket of the same name may
    // exist and must stay.
    if (connectionKey() !== connection) return;
    // S3 may still list the bucket for a while.
    leaveOut(bucketName);
    if (failure) push({ title: 'Server Sync Failed', message: failure, duration: 5_000 });
    else
      push({
        variant: 'success',
        title: 'Bucket List Synchronized',
        message: 'Bucket list successfully synchronized with the server.',
        duration: 3_000,
      });
  };

  return useChange({
    request: (bucketName: string) => api.deleteBucket({ bucketName }),
    reason: 'Failed to delete bucket.',
    touches: (bucketName) => [['bucketContentsCount', bucketName]],
    async show(_, bucketName) {
      forgetBucket(queryClient, bucketName);
      forgetUnlisted(bucketName);
      inspectorStore.getState().forgetRecents(bucketName);
      forgetAccessEdits(bucketName);
      push({
        variant: 'success',
        title: 'Bucket Deleted',
        message: `Bucket '${visibleName(bucketName)}' has been removed from your list. Synchronizing with server...`,
        duration: 3_000,
      });
      await synchronize(bucketName);
    },
  });
}

function leaveOut(bucketName: string): void {
  const { buckets, setBuckets } = credentialsStore.getState();
  // Leaves the store untouched when the name is already gone, as it may be on the second call.
  if (buckets.includes(bucketName)) setBuckets(buckets.filter((name) => name !== bucketName));
}
