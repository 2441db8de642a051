import { useState } from 'react';
import { useRead } from '../../requests/index.ts';
import type { PaneLocation, PaneState, Side } from '../paneState.ts';
import { hasLocation, parentOf } from '../places.ts';
import { listLocalPane, listS3Pane, type PaneListing } from './listPane.ts';

export type Pane = ReturnType<typeof usePane>;

const nothing: ReadonlySet<string> = new Set();

/** One of the two panes: where it stands, what is there, and what is selected of that. */
export function usePane(side: Side, first: PaneLocation) {
  const [visit, setVisit] = useState({ asked: first, cameFrom: '', count: 0 });
  const { asked, cameFrom } = visit;
  const [selection, setSelection] = useState<{ of?: PaneListing | undefined; keys: ReadonlySet<string> }>({
    keys: nothing,
  });
  const reading = useRead<PaneListing>({
    // What comes late of another place is dropped.
    key: ['twoPanes', side, visit],
    request: () => (asked.kind === 's3' ? listS3Pane(asked) : listLocalPane(asked)),
    // Otherwise both panes would be read anew whenever the Region changes.
    isGlobal: true,
    enabled: hasLocation(asked),
    retries: 0,
    staleTime: 0,
    gcTime: 0,
    // Each listing is a new one: a selection counts for that in which it was made.
    structuralSharing: false,
    // A folder stays in sight until the next one has come.
    placeholderData: (before) => (before && isNear(before.place, asked) ? before : undefined),
  });
  const shown = reading.isPending || reading.isError ? undefined : reading.data;
  const listing = reading.isPlaceholderData ? undefined : shown;
  const place = listing?.place ?? asked;
  const state: PaneState = {
    ...place,
    entries: listing?.entries ?? [],
    isCut: listing?.isCut ?? false,
    selected: selection.of === listing ? selection.keys : nothing,
    loading: reading.isFetching,
  };

  return {
    side,
    state,
    /** What is to be seen: until a folder has been listed, the one before. */
    shown,
    isShownOld: reading.isPlaceholderData,
    isListed: listing !== undefined,
    failure: reading.error,
    /** The prefix of the folder before this one. */
    cameFrom,
    parent: listing ? listing.parent : parentOf(place),
    goTo(next: PaneLocation) {
      const from = isNear(place, next) ? place.prefix : '';
      setVisit(({ count }) => ({ asked: next, cameFrom: from, count: count + 1 }));
      setSelection({ keys: nothing });
    },
    select: (keys: ReadonlySet<string>) => setSelection({ of: listing, keys }),
    refresh: () => void reading.refetch(),
  };
}

/** Whether both lie in the same bucket, or on this computer. */
function isNear(one: PaneLocation, other: PaneLocation): boolean {
  return one.kind === other.kind && one.bucket === other.bucket;
}
