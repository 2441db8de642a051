import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useStore } from 'zustand';
import { folderOf, inspectorStore, soughtItemStore } from '../../window/index.ts';
import type { ListHandle } from './listView.ts';
import type { Browser } from './useBrowser.ts';
import type { ListFocus } from './useListFocus.ts';

/** A long folder is read on until the item comes, but no further than this. */
const mostPages = 50;
/** So many rows are brought into sight below it, as the bar of the selection covers the last ones. */
const rowsBelow = 4;

const forget = () => soughtItemStore.setState({ item: undefined });

/** Selects the item that the window looks for and scrolls to it, as soon as the list is up to date. */
export function useSoughtItem(browser: Browser, table: RefObject<ListHandle | null>, focus: ListFocus): void {
  const { bucketName, currentPath, listing, loaded, shown, selection } = browser;
  const item = useStore(soughtItemStore, (state) => state.item);
  const isHere = item?.bucketName === bucketName && folderOf(item.key.slice(0, -1)) === currentPath;

  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever goes elsewhere does not look for it any more
  useEffect(() => {
    if (!isHere) forget();
  }, [browser.place]);

  const look = useEffectEvent(() => {
    const { key, isAskedFor } = item!;
    const index = shown.findIndex((one) => one.key === key);
    if (index >= 0) {
      table.current?.scrollToRow(Math.min(index + rowsBelow, shown.length - 1));
      table.current?.scrollToRow(index);
      focus.startFrom(index);
      if (isAskedFor || selection.selected.size === 0) selection.selectOnly(key);
      const { open, selectedObjectKey, setSelectedObjectKey } = inspectorStore.getState();
      const isFree = isAskedFor || selectedObjectKey === undefined;
      if (open && isFree && !shown[index]!.isFolder) void setSelectedObjectKey(key);
      return forget();
    }
    // Whoever does something else by now is not led away from it.
    if (!isAskedFor) return forget();
    if (loaded.some((one) => one.key === key)) return browser.setFilterText('');
    // Folders are listed by their keys, so it is gone when others after it are here.
    const isPassed = loaded.some((one) => one.key > key);
    const { isContinuous, pages, cursor, nextToken } = listing;
    const pageNumber = isContinuous ? pages.length : cursor.pageNumber;
    if (isPassed || !listing.hasMore || listing.error || pageNumber >= mostPages) forget();
    else if (isContinuous) void listing.loadMore();
    else cursor.goTo(nextToken!);
  });
  const isSettled = !listing.isFetching && !listing.isLoading;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the list may bring it
  useEffect(() => {
    if (item && isHere && isSettled) look();
  }, [item, isHere, isSettled, shown]);
}
