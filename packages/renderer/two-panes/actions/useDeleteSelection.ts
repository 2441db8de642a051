/*
 * Deletes a selection from a bucket, files in batches and then folders one by one, each request
 * awaited before the next starts. Failures are caught and added up instead of thrown, so that the
 * caller gets one notice for the whole run, whether it went well or not.
 */
import type { DeleteError } from '@corvane/bridge/objects/browsing.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { DELETE_BATCH_SIZE, listingsOf } from '../../objects/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import type { Notice, SelectedItems } from '../paneState.ts';

/** Deletes files, then folders with all that is in them. A failure does not keep it from the others. Tells how it has ended. */
export function useDeleteSelection() {
  // Both kinds of request name the listings of their bucket as what they change.
  const touches = ({ bucketName }: { bucketName: string }) => listingsOf(bucketName);
  const deleteObjects = useChange({
    request: (batch: { bucketName: string; keys: string[] }) => api.deleteObjects(batch),
    reason: 'Delete request failed',
    touches,
  });
  const deleteFolder = useChange({
    request: (folder: { bucketName: string; folderPrefix: string }) => api.deleteFolder(folder),
    reason: 'folder delete failed',
    touches,
  });

  return async (bucketName: string, { files, folders }: SelectedItems): Promise<Notice> => {
    let failedItems = 0;
    let folderObjectsDeleted = 0;
    let firstError: string | undefined;
    // Adds up all failures but keeps the first reason only, as `??=` leaves a reason that is
    // already there.
    const fail = (count: number, reason: string) => {
      failedItems += count;
      firstError ??= reason;
    };
    for (let start = 0; start < files.length; start += DELETE_BATCH_SIZE) {
      const keys = files.slice(start, start + DELETE_BATCH_SIZE);
      try {
        await deleteObjects({ bucketName, keys });
      } catch (error) {
        // Only a refusal that came with a reply can name the objects it concerns. For any other
        // error the list is empty and `first` is undefined.
        const [first, ...others]: DeleteError[] =
          (error instanceof RequestFailure && error.reply.errors) || [];
        // With 3 errors for a batch of 10, 3 count as failed and 7 as deleted; without named
        // errors all 10 count as failed. The cap keeps a batch from counting more failures than it
        // had keys.
        if (first) fail(Math.min(keys.length, 1 + others.length), describe(first));
        else fail(keys.length, messageOf(error, 'Unknown error'));
      }
    }
    for (const folderPrefix of folders) {
      try {
        folderObjectsDeleted += (await deleteFolder({ bucketName, folderPrefix })).deletedCount;
      } catch (error) {
        folderObjectsDeleted += (error instanceof RequestFailure && error.reply.deletedCount) || 0;
        // A folder is one failed item, however many of its objects are left.
        fail(1, `${visibleName(folderPrefix)}: ${messageOf(error, 'Unknown error')}`);
      }
    }

    const total = files.length + folders.length;
    // Counts selected items, not objects: 5 files and 2 folders make 7, and with one folder failed
    // 6 are reported as deleted.
    const deleted = total - failedItems;
    if (failedItems === 0) {
      const inside =
        folderObjectsDeleted > 0 ? ` (${pluralizeCount(folderObjectsDeleted, 'object')} inside folders)` : '';
      return {
        variant: 'success',
        message: `Deleted ${pluralizeCount(total, 'item')}${inside}`,
        lasts: 3000,
      };
    }
    const lead = deleted === 0 ? 'Delete failed' : 'Delete partially failed';
    return {
      variant: 'danger',
      message: `${lead}: ${formatCount(deleted)} of ${pluralizeCount(total, 'item')} deleted, ${formatCount(failedItems)} failed. First error: ${firstError}`,
    };
  };
}

/**
 * `||` passes over empty texts as well as absent ones, so there is always a name and a reason to
 * show.
 */
function describe({ key, message, code }: DeleteError): string {
  return `${visibleName(key || 'object')}: ${message || code || 'delete failed'}`;
}
