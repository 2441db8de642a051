/*
 * Decides what a tool in the object browser acts on, and what becomes of the selection and the
 * Inspector when it is done. The items are put into a subject along with their bucket and folder.
 * The callbacks compare that place with the one on show, so a tool that ends after the user has
 * moved on changes nothing there. If the needed items cannot be had, a toast says why and there is
 * no subject.
 */
import { useToast } from '../../ui/index.ts';
import {
  folderOf,
  inspectorStore,
  type ObjectListItem,
  seekItem,
  type Tool,
  type ToolSubject,
} from '../../window/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { useTools } from '../tools/useTools.tsx';
import type { useSelection } from './useSelection.ts';

interface BrowserContent {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  /** All that was listed, also what the filter hides. */
  loaded: readonly ObjectListItem[];
  /** The folder has been listed, and can be shown. */
  isListed: boolean;
  /**
   * The selected keys include those that the filter hides, the selected items do not.
   */
  selection: Pick<ReturnType<typeof useSelection>, 'selected' | 'selectedItems' | 'clear'>;
}

/** The tools of objects, selections and folders, in the object browser. */
export function useBrowserTools({ bucketName, currentPath, loaded, isListed, selection }: BrowserContent) {
  const { push } = useToast();
  const changeRefusal = useReadOnlyRefusal();
  const { selected, selectedItems } = selection;

  const inspectedItems = () => {
    const { selectedObjectKey, setOpen } = inspectorStore.getState();
    if (selectedObjectKey !== undefined) return [itemOfKey(selectedObjectKey, loaded)];
    push({
      title: 'Select an object',
      message: 'Open the Inspector and click an object, then run this command again.',
    });
    void setOpen(true);
    return undefined;
  };
  const listedItems = (takes: (item: ObjectListItem) => boolean) => {
    // Includes what the filter hides. If nothing matches, the result is an empty list, which still
    // makes a subject, unlike undefined.
    if (isListed) return loaded.filter(takes);
    push({
      title: 'Nothing is listed yet',
      message: 'Run this command again once the folder shows its objects.',
    });
    return undefined;
  };
  const itemsFor = ({ on, selects }: Tool) => {
    if (on === 'object') return inspectedItems();
    if (on === 'folder' && selects) return listedItems(selects.takes);
    // Tools for a whole folder or bucket need no items; the place in the subject is enough for
    // them.
    if (on !== 'selection') return [];
    const { noun, takes } = selects ?? { noun: 'files or folders', takes: () => true };
    const items = selectedItems.filter(takes);
    if (items.length > 0) return items;
    // True only if the filter hides all that is checked. If some checked items are shown but the
    // tool takes none of them, the other message names what it needs.
    const areHidden = selected.size > 0 && selectedItems.length === 0;
    push({
      title: areHidden ? 'Selection hidden' : 'Nothing selected',
      message: areHidden
        ? 'The filter hides everything that is selected.'
        : `Check one or more ${noun} in the object list, then run this command again.`,
    });
    return undefined;
  };

  const isHere = (place: ToolSubject) => place.bucketName === bucketName && place.currentPath === currentPath;

  return useTools({
    bucketName,
    offers: ({ on }) => on !== 'bucket',
    changeRefusal,
    subjectFor(tool, given): ToolSubject | undefined {
      const items = given.items ?? itemsFor(tool);
      // With 2,503 keys checked and 2,501 of them shown, this is 2.
      const hiddenCount = tool.on === 'selection' ? selected.size - selectedItems.length : 0;
      // What the caller gives overrides the place and the count, but the items come last, so an
      // undefined entry in it cannot displace those found here.
      return items && { bucketName, currentPath, hiddenCount, ...given, items };
    },
    clearSelection(subject) {
      if (isHere(subject)) selection.clear();
    },
    onGone(subject, newKey) {
      if (!isHere(subject)) return;
      // Without a new key the objects are gone, and the selection would hold keys that no longer
      // exist.
      if (newKey === undefined) selection.clear();
      // The Inspector goes with an object that has a new key, and leaves one that is gone.
      const { selectedObjectKey } = inspectorStore.getState();
      if (subject.items.some(({ key }) => key === selectedObjectKey))
        inspectorStore.setState({ selectedObjectKey: newKey });
      if (newKey !== undefined) seekItem({ bucketName, key: newKey, isAskedFor: false });
    },
  });
}

/** The object of that key as it was listed, or as much as the key tells. */
export function itemOfKey(key: string, listed: readonly ObjectListItem[]): ObjectListItem {
  // The slash of a folder is left out when looking for its parent but kept in the name: "a/b/" is
  // shown as "b/", and "a/b.txt" as "b.txt".
  const isFolder = key.endsWith('/');
  return (
    listed.find((item) => item.key === key) ?? {
      key,
      displayName: key.slice(folderOf(isFolder ? key.slice(0, -1) : key).length),
      isFolder,
      size: undefined,
      lastModified: undefined,
      storageClass: undefined,
    }
  );
}
