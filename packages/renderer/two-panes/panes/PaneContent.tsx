/*
 * Decides what fills a pane: a hint to choose a place, a failure, a loading state, an empty state
 * or the list. The box around it scrolls and can take the focus by script, which is how the
 * keyboard survives a change of folder: the box is focused before the move, and the new list
 * passes the focus on to a row.
 */
import { type RefObject, useRef } from 'react';
import { FailureState } from '../../failures/index.ts';
import { Button, PageState } from '../../ui/index.ts';
import { hasLocation } from '../places.ts';
import { PaneList } from './PaneList.tsx';
import type { Buckets } from './useBuckets.ts';
import type { Pane } from './usePane.ts';

interface Props {
  pane: Pane;
  buckets: Buckets;
}

/** What is in a pane's place. It keeps the keyboard from folder to folder; Backspace leads to the one around. */
export function PaneContent({ pane, buckets }: Props) {
  const { parent, goTo, isShownOld } = pane;
  const box = useRef<HTMLDivElement>(null);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only holds the list whose keys these are
    <div
      ref={box}
      tabIndex={-1}
      aria-busy={isShownOld}
      onKeyDown={(event) => {
        // A held key climbs one folder and no more, as its repeats are ignored. Where there is no
        // parent, nothing happens.
        if (event.key !== 'Backspace' || event.repeat || !parent) return;
        // The focused row goes away with its list. Without this step the focus would fall back to
        // the page, and the next list would not take it up.
        box.current?.focus();
        goTo(parent);
      }}
      className="flex min-h-0 flex-1 flex-col overflow-y-auto outline-none *:transition-opacity aria-busy:*:opacity-40 aria-busy:*:delay-150"
    >
      <Content pane={pane} buckets={buckets} box={box} />
    </div>
  );
}

/**
 * The order of the cases matters: a missing place comes first, then a failure, then loading, then
 * an empty folder. The list therefore always gets at least one entry, which it relies on.
 */
function Content({ pane, buckets, box }: Props & { box: RefObject<HTMLDivElement | null> }) {
  const { state, shown, failure, refresh } = pane;
  const isLocal = state.kind === 'local';
  if (!hasLocation(state)) {
    if (isLocal) return <PageState variant="empty" title="Choose a local folder" className="flex-1" />;
    // Without a bucket list there may be nothing to select, so its failure is shown in place of
    // the hint.
    if (buckets.isLoadingError)
      return (
        <FailureState
          title="The buckets could not be listed"
          error={buckets.error}
          permission="s3:ListAllMyBuckets"
          isRetrying={buckets.isFetching}
          onRetry={buckets.refetch}
          className="flex-1"
        />
      );
    return <PageState variant="empty" title="Select a bucket" className="flex-1" />;
  }
  if (failure && isLocal)
    return (
      <PageState
        variant="error"
        title="Could not open local folder"
        description={failure.message}
        action={
          <Button loading={state.loading} onClick={refresh}>
            Try again
          </Button>
        }
        className="flex-1"
      />
    );
  // Checked before the listing, so a failed refresh replaces entries that were shown earlier.
  if (failure)
    return (
      <FailureState
        title="Failed to load objects"
        error={failure}
        permission="s3:ListBucket"
        isRetrying={state.loading}
        onRetry={refresh}
        className="flex-1"
      />
    );
  if (!shown) return <PageState variant="loading" title="Loading objects" className="flex-1" />;
  if (shown.entries.length === 0)
    return (
      <PageState variant="empty" title={isLocal ? 'Folder is empty' : 'No objects'} className="flex-1" />
    );
  // Each folder begins at its own row.
  return <PaneList key={shown.place.prefix} pane={pane} listing={shown} box={box} />;
}
