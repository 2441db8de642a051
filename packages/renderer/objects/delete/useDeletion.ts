/*
 * Deletes a mix of files and folders, shows the outcome as toasts, and keeps a list of the
 * deletions under way outside the components, from which others can read the affected keys. A
 * single folder is deleted on its own path with its own messages; everything else goes files
 * first, then all folders at once. An entry stays in the shared list exactly as long as its
 * requests run.
 */
import { useMemo } from 'react';
import { createStore, useStore } from 'zustand';
import { describeFailure } from '../../answers/describeFailure.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { useToast } from '../../ui/index.ts';
import { countDeletionItems, type DeletionItem } from './deletionItems.ts';
import { useDeleteFolder } from './useDeleteFolder.ts';
import { useDeleteObjects } from './useDeleteObjects.ts';

/**
 * One call's worth of items, held in the store until that call has ended.
 */
interface Deletion {
  bucketName: string;
  items: readonly DeletionItem[];
}

/** What is being deleted, wherever the browser goes meanwhile. */
const deletionsStore = createStore<readonly Deletion[]>()(() => []);

/** The keys of the bucket's files and folders that are being deleted. */
export function useDeletedKeys(bucketName: string): ReadonlySet<string> {
  const deletions = useStore(deletionsStore);
  // Gives the same set until the store or the bucket changes, so it can serve as a dependency. A
  // key in two deletions at once appears once.
  return useMemo(() => {
    const items = deletions.flatMap((deletion) => (deletion.bucketName === bucketName ? deletion.items : []));
    return new Set(items.map(({ key }) => key));
  }, [deletions, bucketName]);
}

/** Deletes files and folders, reports what became of them, and answers whether all of them are gone. */
export function useDeletion() {
  const { push } = useToast();
  const deleteObjects = useDeleteObjects();
  const deleteFolder = useDeleteFolder();

  const succeed = (title: string, message: string) => push({ variant: 'success', title, message });
  /** Shows long enough to read what stayed. */
  const fail = (title: string, message: string) =>
    push({ variant: 'error', title, message, duration: 10_000 });

  // Failures end in a toast and false, never in a rejection, so the caller needs no handling of
  // its own.
  const deleteOneFolder = async (bucketName: string, prefix: string) => {
    try {
      const { deletedCount } = await deleteFolder({ bucketName, folderPrefix: prefix });
      const count = formatCount(deletedCount);
      succeed('Folder Deleted', `Folder '${prefix}' and its ${count} contents have been deleted.`);
      return true;
    } catch (error) {
      fail('Folder Deletion Failed', describeFailure('delete', prefix, error));
      return false;
    }
  };

  /** The files go first; when one of them stays, no folder is touched. */
  const deleteItems = async (bucketName: string, items: readonly DeletionItem[]) => {
    const files = items.filter(({ isFolder }) => !isFolder).map(({ key }) => key);
    const folders = items.filter(({ isFolder }) => isFolder).map(({ key }) => key);
    let keepsVersions = false;
    try {
      // The parentheses are needed: without them the brace would open a block instead of an
      // assignment.
      if (files.length > 0) ({ keepsVersions } = await deleteObjects({ bucketName, keys: files }));
    } catch (error) {
      // The message is shown as it comes, since `useDeleteObjects` has already worded what stayed.
      // Folder errors below are still raw and go through `describeFailure`.
      fail('Delete Failed', messageOf(error, 'Unknown error'));
      if (folders.length > 0) fail('Folders Not Deleted', describeKept(folders.length));
      return false;
    }

    // Waits for every folder even when one fails, so that all failures can be counted. The
    // outcomes keep the order of the folders, which lets the index find the name below.
    const outcomes = await Promise.allSettled(
      folders.map((folderPrefix) => deleteFolder({ bucketName, folderPrefix })),
    );
    const failures = outcomes.flatMap((outcome, index) =>
      outcome.status === 'rejected' ? [describeFailure('delete', folders[index]!, outcome.reason)] : [],
    );
    if (failures.length > 0) {
      const failed = `${formatCount(failures.length)} of ${formatCount(folders.length)}`;
      // Names the first failure only, as in "2 of 3 folder deletion(s) failed." followed by its
      // reason.
      fail('Some Folder Deletions Failed', `${failed} folder deletion(s) failed. ${failures[0]}`);
      return false;
    }
    // A single item here is a file, because a single folder has taken the other path.
    const what = items.length === 1 ? items[0]!.displayName : countDeletionItems(items);
    succeed('Deleted', keepsVersions ? `${what}. The bucket keeps earlier versions.` : what);
    return true;
  };

  return async (bucketName: string, items: readonly DeletionItem[]): Promise<boolean> => {
    // The same object is added and later taken out by identity, so two deletions with equal items
    // don't remove each other's entry.
    const deletion = { bucketName, items };
    // The `true` replaces the state. Without it zustand would merge the array into a plain object,
    // and `flatMap` and `filter` would be gone.
    deletionsStore.setState((deletions) => [...deletions, deletion], true);
    try {
      const [first] = items;
      // The `await` in both branches matters: without it `finally` would run at once and drop the
      // entry while the requests are still under way.
      return items.length === 1 && first?.isFolder
        ? await deleteOneFolder(bucketName, first.key)
        : await deleteItems(bucketName, items);
    } finally {
      // Runs after a failure as well, so keys that stayed no longer count as being deleted.
      deletionsStore.setState((deletions) => deletions.filter((each) => each !== deletion), true);
    }
  };
}

function describeKept(folders: number): string {
  return folders === 1
    ? "The selected folder wasn't deleted because deleting the files failed."
    : `The selected ${formatCount(folders)} folders weren't deleted because deleting the files failed.`;
}
