/*
 * Runs the deletion of chosen files and folders, and turns the outcome into toasts and a boolean.
 * The keys are marked as pending first, then a single folder takes one path and everything else
 * another, and the marks are cleared however that ends. Failed deletions are caught and reported
 * on the way, so a caller learns of them from the answer and not from an exception.
 */
import { useState } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import { messageOf } from '../../messageOf.ts';
import { useToast } from '../../ui/index.ts';
import { countDeletionItems, type DeletionItem } from './deletionItems.ts';
import { useDeleteFolder } from './useDeleteFolder.ts';
import { useDeleteObjects } from './useDeleteObjects.ts';

/**
 * One shared empty set: setting it again when nothing is pending is no change of state for React.
 */
const none: ReadonlySet<string> = new Set();

/** Deletes files and folders, and reports what became of them. */
export function useDeletion() {
  const { push } = useToast();
  const deleteObjects = useDeleteObjects();
  const deleteFolder = useDeleteFolder();
  const [pendingKeys, setPendingKeys] = useState(none);

  const succeed = (title: string, message: string) => push({ variant: 'success', title, message });
  /** Shows long enough to read what stayed. */
  const fail = (title: string, message: string) =>
    push({ variant: 'error', title, message, duration: 10_000 });

  const deleteOneFolder = async (bucketName: string, prefix: string) => {
    try {
      const { deletedCount } = await deleteFolder({ bucketName, folderPrefix: prefix });
      const count = formatCount(deletedCount);
      succeed('Folder Deleted', `Folder '${prefix}' and its ${count} contents have been deleted.`);
      return true;
    } catch (error) {
      fail('Folder Deletion Failed', messageOf(error, 'Unknown error'));
      return false;
    }
  };

  /** The files go first; when one of them stays, no folder is touched. */
  const deleteItems = async (bucketName: string, items: readonly DeletionItem[]) => {
    const files = items.filter(({ isFolder }) => !isFolder).map(({ key }) => key);
    const folders = items.filter(({ isFolder }) => isFolder).map(({ key }) => key);
    // Only the deletion of files can set this, so with folders alone the success message says
    // nothing of versions.
    let keepsVersions = false;
    try {
      if (files.length > 0) ({ keepsVersions } = await deleteObjects({ bucketName, keys: files }));
    } catch (error) {
      fail('Delete Failed', messageOf(error, 'Unknown error'));
      // A second toast, because the first tells only of the files, and the user chose folders too.
      if (folders.length > 0) fail('Folders Not Deleted', describeKept(folders.length));
      return false;
    }

    // The folders are deleted side by side. `allSettled` waits for all of them, so one failure
    // neither stops the others nor hides how they ended.
    const outcomes = await Promise.allSettled(
      folders.map((folderPrefix) => deleteFolder({ bucketName, folderPrefix })),
    );
    // Keeps the reasons of the rejected ones in the order of the folders. With 3 folders and 1
    // failure, the toast begins "1 of 3 folder deletion(s) failed." and adds the first reason
    // only.
    const reasons = outcomes.flatMap((outcome) => (outcome.status === 'rejected' ? [outcome.reason] : []));
    if (reasons.length > 0) {
      const failed = `${formatCount(reasons.length)} of ${formatCount(folders.length)}`;
      const reason = messageOf(reasons[0], '');
      fail('Some Folder Deletions Failed', `${failed} folder deletion(s) failed. ${reason}`);
      return false;
    }
    // A single item is called by its name, several by their count.
    const what = items.length === 1 ? items[0]!.displayName : countDeletionItems(items);
    succeed('Deleted', keepsVersions ? `${what}. The bucket keeps earlier versions.` : what);
    return true;
  };

  return {
    /** Answers whether all of them are gone. */
    async remove(bucketName: string, items: readonly DeletionItem[]): Promise<boolean> {
      // Set before the first await, so that the items count as pending from the start of the work.
      setPendingKeys(new Set(items.map(({ key }) => key)));
      try {
        const [first] = items;
        return items.length === 1 && first?.isFolder
          ? await deleteOneFolder(bucketName, first.key)
          : await deleteItems(bucketName, items);
      } finally {
        // In `finally`, so that no item stays marked as pending after an unexpected error.
        setPendingKeys(none);
      }
    },
    pendingKeys,
  };
}

function describeKept(folders: number): string {
  return folders === 1
    ? "The selected folder wasn't deleted because deleting the files failed."
    : `The selected ${formatCount(folders)} folders weren't deleted because deleting the files failed.`;
}
