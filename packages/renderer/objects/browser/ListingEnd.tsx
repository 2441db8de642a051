/*
 * Chooses between two footers for the same listing: one that loads more into a growing list and
 * one that turns pages. Both take their mode switch, view switch and price data from
 * `useViewControls`. The growing one also drives the steps of loading everything, from the request
 * through the estimate to the run or its cancelling.
 */
import { usePricedRegion } from '../../connections/index.ts';
import { PRICES_CAPTURED_AT } from '../../cost/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { estimateLoadAll } from '../footer/loadAll.ts';
import { ObjectListFooter } from '../footer/ObjectListFooter.tsx';
import { ObjectViewControls, type ObjectViewControlsProps } from '../footer/ObjectViewControls.tsx';
import { ObjectPagination } from '../frame/BrowserBars.tsx';
import type { Browser } from './useBrowser.ts';

/** What follows the list: how it goes on, and the switch between one growing list and pages. */
export function ListingEnd({ browser }: { browser: Browser }) {
  // On page 3 the footer stays even if the page is refused or empty, since its button is the way
  // back. On page 1 a refusal or a finished empty listing leaves no footer.
  const { isLoading, refusal, isContinuous, cursor } = browser.listing;
  // The way back from a page that does not come.
  const isBehind = !isContinuous && cursor.pageNumber > 1;
  // While another folder is on its way it keeps its place, so that the list need not move.
  if (!isBehind && (refusal || (browser.loaded.length === 0 && !isLoading))) return null;
  return isContinuous ? <GrowingEnd browser={browser} /> : <PagedEnd browser={browser} />;
}

/**
 * The keys are those of `sort.key`; the words complete the sentence "Sorted by …".
 */
const sortNames = { name: 'name', size: 'size', lastModified: 'last modified' };

function GrowingEnd({ browser }: { browser: Browser }) {
  const { listing, loaded, shown, sort, loadAll } = browser;
  // Also supplies the region for the estimate below, so that the estimate and the view controls go
  // by the same one.
  const view = useViewControls(browser);
  // The estimate takes the total and the source from the first page, and is made only once
  // `loadAll` has left `idle`.
  const { pages } = listing;
  // Without a sort this falls to "descending", which is never seen because the label is then left
  // out.
  const direction = sort?.direction === 'asc' ? 'ascending' : 'descending';
  return (
    <ObjectListFooter
      loadedCount={loaded.length}
      shownCount={shown.length}
      filterActive={browser.filter.isActive}
      hasMore={listing.hasMore}
      isFetchingMore={listing.isFetchingMore}
      loadMoreError={listing.nextPageError}
      sortLabel={sort && `Sorted by ${sortNames[sort.key]} (${direction})`}
      location={`s3://${browser.bucketName}/${browser.currentPath}`}
      loadAllState={loadAll.state}
      loadAllEstimate={
        loadAll.state === 'idle'
          ? undefined
          : estimateLoadAll({
              loaded: loaded.length,
              knownTotal: pages[0]?.totalChildren,
              local: pages[0]?.source === 'local-index',
              region: view.region,
            })
      }
      onLoadMore={listing.loadMore}
      onRequestLoadAll={loadAll.request}
      onConfirmLoadAll={() => void loadAll.run()}
      onCancelLoadAll={loadAll.cancel}
      {...view}
    />
  );
}

function PagedEnd({ browser }: { browser: Browser }) {
  const view = useViewControls(browser);
  const { cursor, nextToken } = browser.listing;
  // Wraps a page turn so that both directions also clear the selection; otherwise entries of the
  // page just left would stay selected out of sight.
  const turn = (go: () => void) => () => {
    go();
    browser.selection.clear();
  };
  return (
    <footer className="flex flex-wrap items-center justify-end gap-x-3 border-line border-t pr-3">
      <ObjectPagination
        summary={describePage(browser)}
        onPrevious={turn(cursor.goBack)}
        onNext={turn(() => nextToken && cursor.goTo(nextToken))}
        previousDisabled={cursor.pageNumber === 1}
        nextDisabled={!nextToken}
      />
      <div className="py-2">
        <ObjectViewControls {...view} />
      </div>
    </footer>
  );
}

/**
 * Calls a hook, so each footer has to call it on every render, outside any condition.
 */
function useViewControls(browser: Browser): ObjectViewControlsProps {
  return {
    mode: browser.listing.isContinuous ? 'continuous' : 'paged',
    onModeChange: browser.setListMode,
    viewMode: browser.viewMode,
    onViewModeChange: browser.setViewMode,
    thumbnailLoader: browser.thumbnails,
    region: usePricedRegion(),
    priceCapturedAt: PRICES_CAPTURED_AT,
  };
}

function describePage({ filter, shown, loaded, listing: { hasMore, cursor, isLoading } }: Browser): string {
  // The order of the cases matters: loading comes first, so that no count is told before the page
  // is there.
  if (isLoading) return '';
  const count = formatCount(loaded.length);
  // An active filter wins over the page number: 3 matches among 50 entries give "3 of 50 on this
  // page match the filter", also on page 4.
  if (filter.isActive) return `${formatCount(shown.length)} of ${count} on this page match the filter`;
  // A page number makes sense only if there is another page before or after: page 2 with a next
  // one reads "Page 2 (more available)", the last one just "Page 2".
  if (hasMore || cursor.pageNumber > 1)
    return `Page ${formatCount(cursor.pageNumber)}${hasMore ? ' (more available)' : ''}`;
  // Reached only when the first page holds everything, so the count is that of the whole folder:
  // "Showing 1 object" or "Showing 5 objects".
  return `Showing ${count} ${loaded.length === 1 ? 'object' : 'objects'}`;
}
