/*
 * Takes the one `browser` object apart and hands its parts to the toolbar, the filter bar, the
 * status line and the notice about a stale list. The toolbar and the filter bar are memoized and
 * get single values and callbacks instead of `browser`, so that they can skip renders in which
 * only the listing changed. The status line takes `browser` whole and follows the listing as it
 * grows.
 */
import { ArrowUp } from 'lucide-react';
import { memo } from 'react';
import { Button, IconButton, InlineNotice } from '../../ui/index.ts';
import { ObjectFilterBar } from '../filter/ObjectFilterBar.tsx';
import { BrowserToolbar } from '../frame/BrowserToolbar.tsx';
import { ReadOnlyNotice } from '../frame/ReadOnlyNotice.tsx';
import { upLabel } from '../frame/upLabel.ts';
import { ListingStatusStrip } from '../rows/ListingStatusStrip.tsx';
import { BucketSearch } from '../search/BucketSearch.tsx';
import { BrowserActions } from './BrowserActions.tsx';
import type { UploadMenuProps } from './UploadMenu.tsx';
import type { Browser } from './useBrowser.ts';

interface Props {
  browser: Browser;
  /** Each new value opens the search. */
  searchRequest: number | undefined;
}

/** What stands above the list: the way to the folder, what can be done in it, the filter, and how the list came. */
export function BrowserHead({ browser, searchRequest }: Props) {
  // `loaded` are the entries that have arrived, `shown` those left by the filter; the filter bar
  // gets the length of both.
  const { listing, loaded, shown, filter } = browser;
  // A fetch counts as a refresh only if pages are there already and it is not the one for further
  // entries; a first load, with no pages yet, does not.
  const { pages, isFetching, isFetchingMore, staleReason } = listing;
  return (
    <>
      <Toolbar
        bucketName={browser.bucketName}
        currentPath={browser.currentPath}
        onNavigateUp={browser.navigateUp}
        onOpenFolder={browser.openFolder}
        onOpenSearchResult={browser.openSearchResult}
        openTool={browser.openTool}
        onUploadFiles={browser.uploads.uploadFiles}
        onUploadFolders={browser.uploads.uploadFolders}
        isUploadPending={browser.uploads.isPending}
        searchRequest={searchRequest}
      />
      <ReadOnlyNotice />
      <FilterBar
        value={browser.filterText}
        onChange={browser.setFilterText}
        // The bar tells counts only while there is a filter.
        totalCount={filter.isActive ? loaded.length : 0}
        matchedCount={filter.isActive ? shown.length : 0}
        error={filter.error}
        onUpload={browser.uploads.uploadFiles}
        uploadDisabled={browser.uploads.isPending}
        onRefresh={listing.refresh}
        isRefreshing={isFetching && pages.length > 0 && !isFetchingMore}
        refreshFailed={listing.error !== null}
      />
      <Status browser={browser} />
      {staleReason && (
        <InlineNotice variant="warning" title="The list may be out of date" className="mx-3 mb-1">
          It could not be refreshed: {staleReason}{' '}
          <Button variant="link" onClick={() => void listing.refresh()}>
            Try again
          </Button>
        </InlineNotice>
      )}
    </>
  );
}

/**
 * Skips a render while every prop is the same. The counts are part of that: without a filter they
 * stay 0 while the list grows from 1000 to 2000 entries, so the bar is left alone. A callback made
 * anew in each render would undo this.
 */
const FilterBar = memo(ObjectFilterBar);

interface ToolbarProps extends UploadMenuProps {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  /**
   * Reachable only inside a folder; in the root an empty place of the same size stands for the
   * button, so that the search beside it does not shift.
   */
  onNavigateUp: () => void;
  onOpenFolder: (path: string) => void;
  onOpenSearchResult: (key: string, isFolder: boolean) => void;
  searchRequest: number | undefined;
}

/** The toolbar, which only another folder draws anew. */
const Toolbar = memo(function Toolbar({
  bucketName,
  currentPath,
  onNavigateUp,
  onOpenFolder,
  onOpenSearchResult,
  searchRequest,
  ...actions
}: ToolbarProps) {
  // The upload props and `openTool` travel on in `actions`. `bucketName` and `currentPath` were
  // taken out of the props for the search, so they have to be given to the actions by name.
  return (
    <BrowserToolbar
      leading={
        <>
          {currentPath ? (
            <IconButton label={upLabel(currentPath)} compact onClick={onNavigateUp}>
              <ArrowUp aria-hidden />
            </IconButton>
          ) : (
            <span className="size-compact shrink-0" />
          )}
          <BucketSearch
            bucketName={bucketName}
            currentPath={currentPath}
            onBreadcrumbClick={onOpenFolder}
            onSearchResultClick={onOpenSearchResult}
            searchOpenRequest={searchRequest}
          />
        </>
      }
      actions={<BrowserActions bucketName={bucketName} currentPath={currentPath} {...actions} />}
    />
  );
});

/**
 * Describes the listing by its last page, but counts the entries of `loaded`: with three pages in,
 * source and latency are those of the third.
 */
function Status({ browser: { listing, loaded } }: { browser: Browser }) {
  // A refusal hides the figures of pages that are still held.
  const latest = listing.refusal ? undefined : listing.pages.at(-1);
  // An empty line keeps the place, so that the list need not move.
  if (!latest) return listing.isLoading && <div className="h-7 shrink-0" />;
  // `total` and `indexUpdatedAt` also come from the last page, so they change with each page that
  // arrives.
  return (
    <ListingStatusStrip
      source={latest.source}
      latencyMs={latest.latencyMs}
      loaded={loaded.length}
      total={latest.totalChildren}
      hasMore={listing.hasMore}
      isContinuous={listing.isContinuous}
      indexUpdatedAt={latest.indexUpdatedAt}
    />
  );
}
