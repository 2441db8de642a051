/*
 * Draws one line of status from texts that describeListingStatus prepares. Source and dot are
 * there at all times, while count, snapshot and timing are left out when they are empty.
 */
import { useStore } from 'zustand';
import { browsePreferencesStore } from '../../window/index.ts';
import { describeListingStatus, type ListingStatus } from './describeListingStatus.ts';

/** Says above the list where it comes from, how much of it is loaded and how old it is. */
export function ListingStatusStrip(listing: ListingStatus) {
  // The selector picks one value, so other preferences can change without drawing the strip again.
  const showTiming = useStore(browsePreferencesStore, (state) => state.showRequestTiming);
  // `showTiming` comes after the spread, so the stored preference wins over one in `listing`.
  const { sourceLabel, live, count, snapshot, timing } = describeListingStatus({ ...listing, showTiming });
  return (
    <div className="flex min-h-7 shrink-0 flex-wrap items-center gap-x-3 px-3 text-muted text-xs tabular-nums">
      <span className="flex items-center gap-1.5">
        <span
          aria-hidden
          data-live={live || undefined}
          className="size-1.5 rounded-full bg-muted data-live:bg-success"
        />
        {sourceLabel}
      </span>
      {count && <span>{count}</span>}
      {snapshot && <span>{snapshot}</span>}
      {timing && (
        <span title="Measured time of the latest listing request (developer setting)">{timing}</span>
      )}
    </div>
  );
}
