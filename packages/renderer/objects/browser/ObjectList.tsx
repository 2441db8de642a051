/*
 * Fills the scrolling area and moves through it by keyboard. `Content` chooses between a refusal,
 * loading, an empty folder, no matches and the actual list; the table and the gallery take the
 * same props and are given the same `table` ref as their handle. Key presses on the box or a row
 * ask that handle for the next index, then extend the selection if Shift is held, scroll and move
 * the focus. With something selected, a bar below the content offers the tools for it.
 */
import { Trash2, X } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, type RefObject, useRef } from 'react';
import { useStore } from 'zustand';
import { obstacleOf } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { mergeClassNames } from '../../ui/index.ts';
import { inspectorStore, useToolMenu } from '../../window/index.ts';
import { ObjectSelectionBar } from '../frame/BrowserBars.tsx';
import { BrowserErrorState } from '../frame/BrowserErrorState.tsx';
import { BrowserLoadingState } from '../frame/BrowserLoadingState.tsx';
import { SelectionAction } from '../frame/SelectionAction.tsx';
import { GalleryPlaceholder } from '../gallery/GalleryPlaceholder.tsx';
import { ObjectGallery } from '../gallery/ObjectGallery.tsx';
import { denialOf } from '../listing/denialOf.ts';
import { BrowserTable } from './BrowserTable.tsx';
import type { ListHandle, ListViewProps } from './listView.ts';
import { EmptyFolder, NoMatches } from './NothingToList.tsx';
import type { Browser } from './useBrowser.ts';
import type { ListFocus } from './useListFocus.ts';
import { useSelectionKeys } from './useSelectionKeys.ts';
import { useSoughtItem } from './useSoughtItem.ts';

interface Props {
  browser: Browser;
  box: RefObject<HTMLDivElement | null>;
  focus: ListFocus;
}

/** The scrolling area: the folder's objects, or why there are none to see. */
export function ObjectList({ browser, box, focus }: Props) {
  const { shown, selection, listing } = browser;
  // Null until a table or gallery fills it. The keys do nothing while it is null, as when the
  // folder is loading or empty.
  const table = useRef<ListHandle>(null);
  // The place in which the latest first click landed, kept in a ref because changing it needs no
  // new render.
  const clickedIn = useRef(browser.place);
  // Passed as a function, so that the ref is read when a key is pressed and not during this
  // render.
  useSelectionKeys(() => table.current !== null, selection);
  useSoughtItem(browser, table, focus);

  /** The first click of a double click has opened a folder: the second is not for what is in it. */
  const skipSecondClick = (event: MouseEvent) => {
    // `detail` counts the clicks in a row: 1 for the first, 2 for the second, 0 for a click made
    // by the keyboard, which therefore counts as a first one. If click 1 is in folder A and opens
    // folder B, click 2 arrives with `detail` 2 while `browser.place` is already B, and is
    // dropped.
    if (event.detail <= 1) clickedIn.current = browser.place;
    else if (clickedIn.current !== browser.place) {
      event.preventDefault();
      // Runs in the capture phase, so stopping here keeps the click from the rows, whose own
      // handlers would come later.
      event.stopPropagation();
    }
  };
  const walk = (event: KeyboardEvent<HTMLElement>) => {
    const { target, altKey, metaKey, ctrlKey, shiftKey, key } = event;
    // Keys pressed on a control inside a row are left to that control, since it is neither the box
    // nor an element with a row index. The comparison is with undefined because the index is a
    // string, and a plain truth test would read less clearly for "0".
    const isInList = target === box.current || (target as HTMLElement).dataset.rowIndex !== undefined;
    // Shift is not in this list because it extends the selection further down.
    if (!isInList || !table.current || altKey || metaKey || ctrlKey) return;
    const index = focus.currentRow();
    const next = table.current.rowAfter(key, index);
    // A key that leads nowhere keeps its normal effect; the default is prevented only once a move
    // is certain, or the browser would scroll the box as well.
    if (next === undefined) return;
    event.preventDefault();
    // An index outside the list gives undefined here, so the selection is extended only between
    // two existing items.
    const [from, to] = [shown[index], shown[next]];
    // Only arrows extend. Another key that moves, pressed with Shift, just moves the focus.
    if (shiftKey && key.startsWith('Arrow') && from && to) selection.extend(from.key, to.key);
    // Scrolls first, because a row far away may not be mounted yet and could not take the focus.
    // `onDrawn` calls `focus.settle` when rows have come or gone.
    table.current.scrollToRow(next);
    focus.focusRow(next);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys and clicks are those of the rows within
    <div
      ref={box}
      data-slot="object-list"
      tabIndex={-1}
      onKeyDown={walk}
      onClickCapture={skipSecondClick}
      className={mergeClassNames(
        'relative min-h-0 flex-1 overflow-auto [scrollbar-gutter:stable] -outline-offset-2',
        // One of the rows has the focus, or will as soon as it is in sight.
        (shown.length > 0 || listing.isLoading) && 'outline-none',
      )}
    >
      <div className="flex min-h-full flex-col">
        <div className="flex-1">
          <Content browser={browser} box={box} focus={focus} table={table} />
        </div>
        {selection.selected.size > 0 && !listing.refusal && <Selection browser={browser} />}
      </div>
    </div>
  );
}

/**
 * The order of the checks decides what is said: a refusal comes before loading, and an empty
 * folder before a filter without matches, since both of the latter have nothing in `shown`.
 */
function Content({ browser, box, focus, table }: Props & { table: RefObject<ListHandle | null> }) {
  const { bucketName, currentPath, listing, loaded, shown, selection, openTool, filter } = browser;
  const { refusal, isLoading, isContinuous, isFetching, hasMore, error } = listing;
  // Gives undefined while the Inspector is closed, so no row is marked then, even if the store
  // still holds a key.
  const inspectedKey = useStore(inspectorStore, ({ open, selectedObjectKey }) =>
    open ? selectedObjectKey : undefined,
  );

  // The next page is read unasked only when all of this holds. While one is being fetched
  // `onNearEnd` is undefined; when it is given again, the effect in `useNearEnd` runs anew, so a
  // list still near its end goes on loading. Without the check for an error, a failing page would
  // be requested over and over; with an active filter, a short list would be near its end at once
  // and pull in page after page.
  const growsBySelf =
    isContinuous &&
    hasMore &&
    !isFetching &&
    !error &&
    !filter.isActive &&
    browser.loadAll.state !== 'running';
  // Going up is offered only below the root, where the path is not empty, and the diagnosis only
  // when the refusal is about permissions.
  if (refusal)
    return (
      <BrowserErrorState
        path={currentPath}
        error={refusal}
        onRetry={() => void listing.refresh()}
        onNavigateUp={currentPath ? browser.navigateUp : undefined}
        onDiagnose={
          obstacleOf(refusal) === 'permission'
            ? () => openTool('permission-diagnosis', { denial: denialOf(refusal) })
            : undefined
        }
      />
    );
  if (isLoading)
    return (
      <BrowserLoadingState key={browser.place} bucketName={bucketName}>
        {browser.viewMode === 'gallery' && <GalleryPlaceholder />}
      </BrowserLoadingState>
    );
  // Tests `loaded`, not `shown`: a folder whose objects are all filtered out is not empty and gets
  // the message below instead.
  if (loaded.length === 0)
    return (
      <EmptyFolder
        bucketName={bucketName}
        currentPath={currentPath}
        onCreateFolder={() => openTool('create-folder')}
        onUploadFiles={browser.uploads.uploadFiles}
        isUploadPending={browser.uploads.isPending}
      />
    );
  if (shown.length === 0)
    return (
      <NoMatches
        filterText={browser.filterText}
        loadedCount={loaded.length}
        isContinuous={isContinuous}
        hasMore={hasMore}
        onClear={() => browser.setFilterText('')}
      />
    );
  // `partOf` is the loaded count only while more remain: with 200 loaded and more to come the
  // headings speak of 200 loaded objects, and once all are there it is undefined and they say just
  // what they sort by.
  const list: ListViewProps = {
    handle: table,
    box,
    label: `Objects in ${currentPath || bucketName}`,
    items: shown,
    actions: browser.itemActions,
    sort: browser.sort,
    onSort: browser.sortBy,
    selected: selection.selected,
    isAllSelected: selection.isAllSelected,
    onToggleAll: selection.toggleAll,
    inspectedKey,
    deletedKeys: browser.deletedKeys,
    downloadedKeys: browser.downloadedKeys,
    partOf: hasMore ? loaded.length : undefined,
    onNearEnd: growsBySelf ? listing.loadMore : undefined,
    onDrawn: focus.settle,
  };
  // Another folder or page begins at its top.
  const key = `${browser.place} ${isContinuous ? '' : listing.cursor.pageNumber}`;
  // The key forces a fresh mount when the place changes or, in paged mode, the page number. In
  // continuous mode the page is left out of it, so items added at the end do not throw the scroll
  // position away.
  return browser.viewMode === 'gallery' ? (
    <ObjectGallery key={key} bucketName={bucketName} loader={browser.thumbnails} {...list} />
  ) : (
    <BrowserTable key={key} isContinuous={isContinuous} {...list} />
  );
}

function Selection({ browser: { selection, loaded, deletedKeys, openTool } }: { browser: Browser }) {
  const { selected, selectedItems, clear } = selection;
  return (
    <ObjectSelectionBar
      count={selected.size}
      detail={`of ${formatCount(loaded.length)} loaded`}
      actions={
        <>
          <SelectionAction variant="ghost" label="Clear" icon={X} onClick={clear} />
          {useToolMenu('selection').map(({ id, label, icon, selects }) => {
            // A tool may take only some of the selected items. With 5 selected of which it takes
            // 3, the label ends in "(3)" and `part` is "3"; when it takes none, the button is left
            // out. A tool without `selects` counts the whole selection.
            const count = selects ? selectedItems.filter(selects.takes).length : selected.size;
            return (
              count > 0 && (
                <SelectionAction
                  key={id}
                  variant="outline"
                  label={`${label} (${formatCount(count)})`}
                  icon={icon}
                  part={count < selected.size ? formatCount(count) : undefined}
                  onClick={() => openTool(id)}
                />
              )
            );
          })}
          <SelectionAction
            variant="destructive"
            label={`Delete (${formatCount(selected.size)})`}
            icon={Trash2}
            disabled={deletedKeys.size > 0}
            onClick={() => openTool('selection-delete')}
          />
        </>
      }
    />
  );
}
