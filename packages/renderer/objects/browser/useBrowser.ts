/*
 * Gathers everything a folder view needs into one object: the listing, filter, sort, selection,
 * tools, uploads and row actions. The listed pages go through useListItems together with the
 * filter and the sort; the selection works on the shown result, while the tools also get all
 * loaded items. Bucket and path are joined into one key that ties the filter text, the listing,
 * the selection and load-all to a folder.
 */
import { useDeferredValue, useLayoutEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useSteady } from '../../hooks/useSteady.ts';
import { useDownloadedKeys } from '../../transfers/index.ts';
import {
  browsePreferencesStore,
  bucketViewMode,
  folderOf,
  inspectorStore,
  type ListMode,
  seekItem,
  useRowTools,
  type ViewMode,
} from '../../window/index.ts';
import { useDeletedKeys } from '../delete/useDeletion.ts';
import { useObjectFilter } from '../filter/useObjectFilter.ts';
import { useThumbnailLoader } from '../gallery/useThumbnails.ts';
import { nextSortState, type ObjectSort, type SortColumn } from '../listing/sortObjects.ts';
import type { ItemActions } from '../rows/itemActions.ts';
import { itemOfKey, useBrowserTools } from './useBrowserTools.ts';
import { useListItems } from './useListItems.ts';
import { useListing } from './useListing.ts';
import { useLoadAll } from './useLoadAll.ts';
import { useSelection } from './useSelection.ts';
import { useStateIn } from './useStateIn.ts';
import { useUploads } from './useUploads.ts';

export type Browser = ReturnType<typeof useBrowser>;

/**
 * A non-empty path must end in a slash, because navigateUp cuts off its last character before it
 * looks for the parent.
 */
interface Place {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  onCurrentPathChange: (path: string) => void;
}

/** What a folder shows now, and what can be done in it. What the user does in a folder ends with it. */
export function useBrowser({ bucketName, currentPath, onCurrentPathChange }: Place) {
  const place = `${bucketName}/${currentPath}`;
  // Not tied to the place, so the chosen order stays when the user goes to another folder.
  const [sort, setSort] = useState<ObjectSort>();
  const [filterText, setFilterText] = useStateIn(place, '');
  // Typing goes on while a long list is filtered; that it is not filtered any more shows at once.
  const laterText = useDeferredValue(filterText);
  const filter = useObjectFilter(filterText && laterText);

  const listing = useListing(place, bucketName, currentPath);
  const predicate = filter.isActive ? filter.predicate : undefined;
  const { loaded, shown, keys } = useListItems(listing.pages, currentPath, predicate, sort);
  const selection = useSelection(place, shown, keys);
  const loadAll = useLoadAll(place, listing, loaded.length);
  const { openTool, dialog } = useBrowserTools({
    bucketName,
    currentPath,
    loaded,
    isListed: !listing.isLoading && !listing.refusal,
    selection,
  });

  const uploads = useUploads(bucketName, currentPath);

  // The view mode is looked up per bucket, whereas the list mode is set below without a bucket
  // name.
  const viewMode = useStore(browsePreferencesStore, (state) =>
    bucketViewMode(state.viewModeByBucket, bucketName),
  );
  const { loader: thumbnails } = useThumbnailLoader(bucketName);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each folder has its own budget for thumbnails
  useLayoutEffect(() => thumbnails.reset(), [thumbnails, place, listing.isContinuous]);

  const setListMode = (mode: ListMode) => {
    // Picking the mode that is already on must do nothing, or it would cancel a load-all that is
    // still running.
    if (mode === (listing.isContinuous ? 'continuous' : 'paged')) return;
    loadAll.cancel();
    browsePreferencesStore.getState().setListMode(mode);
  };
  // The key need not be loaded: itemOfKey then builds the item from the key alone.
  const preview = (key: string) => openTool('object-preview', { items: [itemOfKey(key, loaded)] });
  const steady = useSteady({
    openFolder: (path: string) => onCurrentPathChange(path),
    navigateUp() {
      // For "a/b/" the slash is dropped first, and the folder of "a/b" is then the parent, "a/".
      // At the root there is nowhere to go.
      if (currentPath) onCurrentPathChange(folderOf(currentPath.slice(0, -1)));
    },
    openFile(key: string) {
      // Reads the store at the time of the click, so this hook need not render again when the
      // Inspector opens. With the Inspector closed a click opens the preview; with it open the
      // file is shown there and noted as recent.
      const { open, setSelectedObjectKey, pushRecent } = inspectorStore.getState();
      if (!open) return preview(key);
      void setSelectedObjectKey(key);
      pushRecent(bucketName, key);
    },
    openSearchResult(key: string, isFolder: boolean) {
      // The cursor is reset before the path changes. A folder is then simply opened, while a
      // file's parent is opened and the file sought and previewed there.
      listing.cursor.reset();
      onCurrentPathChange(isFolder ? key : folderOf(key));
      if (isFolder) return;
      seekItem({ bucketName, key, isAskedFor: true });
      preview(key);
    },
    sortBy: (column: SortColumn) => setSort(nextSortState(sort, column)),
  });
  const { openFolder, openFile } = steady;
  const { onFolderIntent } = listing;
  const { toggle } = selection;
  const fileTools = useRowTools('object');
  const folderTools = useRowTools('folder');
  // Built anew only if one of its parts changes, so rows that compare it by identity are not
  // disturbed by each keystroke in the filter.
  const itemActions = useMemo(
    (): ItemActions => ({
      bucketName,
      onFolderClick: openFolder,
      onFolderIntent,
      onFileClick: openFile,
      openTool,
      fileTools,
      folderTools,
      onToggleSelect: toggle,
    }),
    [bucketName, openFolder, onFolderIntent, openFile, openTool, fileTools, folderTools, toggle],
  );

  return {
    place,
    bucketName,
    currentPath,
    sort,
    filter,
    filterText,
    setFilterText,
    listing,
    loaded,
    shown,
    selection,
    loadAll,
    setListMode,
    viewMode,
    setViewMode: (mode: ViewMode) => browsePreferencesStore.getState().setViewMode(bucketName, mode),
    thumbnails,
    openTool,
    /** Of the tool that was opened last. */
    dialog,
    deletedKeys: useDeletedKeys(bucketName),
    downloadedKeys: useDownloadedKeys(bucketName),
    uploads,
    itemActions,
    ...steady,
  };
}
