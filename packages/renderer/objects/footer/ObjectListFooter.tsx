/*
 * Shows how far a growing object list has come and passes the user's wishes on through callbacks.
 * Load all runs through `loadAllState`: a click asks for it, `confirm` opens a question with its
 * limit and price, and `running` replaces the load buttons by a progress line with Stop. The
 * caller has to move that state on after a callback, as a click alone changes nothing here.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatUsdEstimate } from '../../cost/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, Spinner } from '../../ui/index.ts';
import { LOAD_ALL_OBJECT_CAP } from '../listing/continuousListing.ts';
import type { LoadAllEstimate, LoadAllState } from './loadAll.ts';
import { loadedCountText } from './loadedCountText.ts';
import { ObjectViewControls, type ObjectViewControlsProps } from './ObjectViewControls.tsx';

export interface ObjectListFooterProps extends ObjectViewControlsProps {
  /** 0 while the folder's first objects are on their way. */
  loadedCount: number;
  /**
   * How many of the loaded objects the filter lets through: the 3 in "3 of 250 loaded objects".
   */
  shownCount: number;
  filterActive: boolean;
  /**
   * When false, the load buttons go away, and so does the hint about what an order or a filter
   * leaves out.
   */
  hasMore: boolean;
  /**
   * May be true during Load all as well; the progress line then stands in for "loading…".
   */
  isFetchingMore: boolean;
  /** Why the next page did not come. */
  loadMoreError: string | undefined;
  /** "Sorted by name (ascending)"; absent in listing order. */
  sortLabel: string | undefined;
  /** The folder as "s3://bucket/prefix". */
  location: string;
  /**
   * In `confirm` the Load all button is disabled, as its question is already open.
   */
  loadAllState: LoadAllState;
  /** Needed unless Load all is idle. */
  loadAllEstimate: LoadAllEstimate | undefined;
  /**
   * Called by Load more and, after a failure, by the same button as Retry.
   */
  onLoadMore: () => void;
  /**
   * Asks for the question, not yet for the load; that is left to `onConfirmLoadAll`.
   */
  onRequestLoadAll: () => void;
  onConfirmLoadAll: () => void;
  /**
   * Serves both Cancel in the question and Stop during the load.
   */
  onCancelLoadAll: () => void;
}

/** Ends the growing list: how much is loaded, how to load more or all of it, and how the objects are shown. */
export function ObjectListFooter(props: ObjectListFooterProps) {
  const { loadedCount, hasMore, isFetchingMore, loadMoreError, sortLabel, filterActive } = props;
  const { loadAllState, loadAllEstimate, onLoadMore, onRequestLoadAll } = props;
  const isRunning = loadAllState === 'running';
  return (
    <footer className="flex flex-col gap-2 border-line border-t px-3 py-2 text-xs">
      <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-2">
        <div className="mr-auto text-muted tabular-nums">
          <p aria-live="polite">
            {loadedCount > 0 && loadedCountText(props)}
            {isFetchingMore && !isRunning && ' · loading…'}
          </p>
          {hasMore && (sortLabel || filterActive) && (
            <p>
              {sortLabel
                ? `${sortLabel} and filters apply to loaded objects only.`
                : 'The filter applies to loaded objects only.'}{' '}
              Load all to cover the whole folder.
            </p>
          )}
          {loadMoreError && (
            <p role="alert" className="wrap-anywhere select-text text-danger">
              Couldn’t load the next page: {loadMoreError}
            </p>
          )}
        </div>
        {hasMore && !isRunning && (
          <div className="flex gap-1.5">
            <Button variant="outline" size="sm" loading={isFetchingMore} onClick={onLoadMore}>
              {loadMoreError ? 'Retry' : 'Load more'}
            </Button>
            <Button
              variant="outline"
              size="sm"
              disabled={loadedCount >= LOAD_ALL_OBJECT_CAP || loadAllState === 'confirm'}
              onClick={onRequestLoadAll}
            >
              Load all…
            </Button>
          </div>
        )}
        <ObjectViewControls {...props} />
      </div>
      {loadAllEstimate && loadAllState === 'confirm' && (
        <LoadAllQuestion {...props} loadAllEstimate={loadAllEstimate} />
      )}
      {loadAllEstimate && isRunning && <LoadAllProgress {...props} loadAllEstimate={loadAllEstimate} />}
    </footer>
  );
}

/**
 * The estimate may be absent from the footer's own props. The footer checks it and then passes it
 * by name after the spread `props`, whose type the check does not narrow. Without an estimate
 * neither panel is shown.
 */
type LoadAllProps = ObjectListFooterProps & { loadAllEstimate: LoadAllEstimate };

/**
 * Names the limits before anything is loaded. Pages from the Local Index take no LIST requests, so
 * that text leaves out the price.
 */
function LoadAllQuestion({
  location,
  region,
  priceCapturedAt,
  loadAllEstimate: { maxObjects, maxRequests, maxUsd, local },
  onCancelLoadAll,
  onConfirmLoadAll,
}: LoadAllProps) {
  // An upper bound, as the folder may end sooner: with 1,000 objects loaded it reads "99 more
  // read-only ListObjectsV2 requests".
  const requests = `${formatCount(maxRequests)} more read-only ListObjectsV2 ${maxRequests === 1 ? 'request' : 'requests'}`;
  // An empty region has no rates, so no amount is claimed. For 99 requests in us-east-1 the text
  // begins "(≤ $0.0005 at us-east-1 LIST rates".
  const price = region
    ? ` (≤ ${formatUsdEstimate(maxUsd)} at ${region} LIST rates, prices reviewed ${priceCapturedAt})`
    : ', at your provider’s prices';
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" aria-label="Load all objects" className={panel}>
      <div className="mr-auto min-w-64 flex-1 tabular-nums">
        <p className="wrap-anywhere select-text whitespace-pre-wrap font-medium text-ink">
          Load every object in {visibleName(location)}?
        </p>
        <p className="text-muted">
          {local
            ? `Pages come from the Local Index: 0 LIST requests. Stops at ${formatCount(maxObjects)} objects.`
            : `Up to ${requests}${price}. Stops at ${formatCount(LOAD_ALL_OBJECT_CAP)} objects.`}
        </p>
      </div>
      <div className="flex gap-1.5">
        <Button variant="outline" size="sm" onClick={onCancelLoadAll}>
          Cancel
        </Button>
        <Button size="sm" onClick={onConfirmLoadAll}>
          Load up to {formatCount(maxObjects)}
        </Button>
      </div>
    </div>
  );
}

/**
 * Both figures include what was loaded before Load all began, so the count may start at 1,000 of
 * up to 100,000 rather than at 0.
 */
function LoadAllProgress({ loadedCount, loadAllEstimate, onCancelLoadAll }: LoadAllProps) {
  return (
    <div role="status" aria-label="Loading all objects" className={panel}>
      <Spinner className="size-3.5 text-muted" />
      <p className="mr-auto tabular-nums">
        Loading all… {formatCount(loadedCount)} of up to {formatCount(loadAllEstimate.maxObjects)} objects
      </p>
      <Button variant="outline" size="sm" onClick={onCancelLoadAll}>
        Stop
      </Button>
    </div>
  );
}

/**
 * Shared by the question and the progress line, so that one takes the other's place in the same
 * frame. It may stand below the functions that use it, because they read it when they render,
 * after the module has run.
 */
const panel = 'flex flex-wrap items-center gap-2 rounded-md border border-line bg-canvas px-3 py-2';
