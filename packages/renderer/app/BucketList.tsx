/*
 * Shows the bucket names that match a filter and lets the arrow keys move the selection. The
 * filter text is its own state, while the selection belongs to the parent and comes back as a
 * prop. From these two it works out the shown names and the selected row on each render, and the
 * key handler serves both the filter field and the rows.
 */
import { Search } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { BucketRows, rowId } from './BucketRows.tsx';
import { type Listing, matching, step } from './listing.ts';
import { RefreshButton } from './RefreshButton.tsx';
import { text } from './text.ts';

interface Props {
  /**
   * The other states are shut out by type, so the parent has to deal with them before rendering
   * the list.
   */
  listing: Extract<Listing, { state: 'loading' | 'listed' }>;
  busy: boolean;
  selected: string | undefined;
  onSelect: (bucket: string) => void;
  onRefresh: () => void;
}

/** The connection's buckets with their filter. The arrow keys walk through them, from the filter too. */
export function BucketList({ listing, busy, selected, onSelect, onRefresh }: Props) {
  const [filter, setFilter] = useState('');
  const all = listing.state === 'listed' ? listing.buckets : [];
  const shown = matching(all, filter);
  // An index into the filtered names, not into all of them. With a, b and c listed and only b and
  // c shown, a selected c is row 1; a selected a is hidden and gives -1, just like no selection.
  const row = selected === undefined ? -1 : shown.indexOf(selected);

  const walk = (event: KeyboardEvent) => {
    const next = step(event.key, row, shown.length);
    // Keys that lead nowhere keep their usual effect, because the default is only prevented after
    // this check.
    if (next === undefined) return;
    event.preventDefault();
    // Moving selects at once, through the parent. The index must be taken from the filtered names,
    // since the step was counted in those.
    onSelect(shown[next]!);
  };

  return (
    <section aria-label={text.buckets} className="flex min-h-0 flex-col px-2">
      <div className="flex h-8 items-center gap-1.5 pl-2">
        <h2 className="font-semibold">{text.buckets}</h2>
        <span className="text-muted text-xs tabular-nums" role="status">
          {listing.state === 'listed' && text.count(shown.length, all.length)}
        </span>
        <RefreshButton busy={busy} onClick={onRefresh} />
      </div>
      <div className="relative my-2">
        <Search className="absolute top-2 left-2 size-4 text-muted" aria-hidden />
        <input
          type="search"
          aria-label={text.filter}
          aria-activedescendant={row < 0 ? undefined : rowId(row)}
          placeholder={text.filter}
          value={filter}
          spellCheck={false}
          onChange={(event) => setFilter(event.target.value)}
          onKeyDown={(event) => event.key.startsWith('Arrow') && walk(event)}
          className="h-8 w-full rounded-md border border-line-strong bg-surface pr-2 pl-8 focus-visible:outline-offset-[-1px]"
        />
      </div>
      {listing.state === 'listed' && listing.stale && (
        <div role="alert" className="mb-2 px-2 text-xs">
          <p className="font-medium text-danger">{text.notRefreshed}</p>
          <p className="wrap-anywhere select-text text-muted">{listing.stale}</p>
        </div>
      )}
      {listing.state === 'loading' ? (
        <Skeleton />
      ) : shown.length === 0 ? (
        <p className="wrap-anywhere px-2 py-1 text-muted">{text.noMatch(filter.trim())}</p>
      ) : (
        <BucketRows names={shown} row={row} onSelect={onSelect} onKeyDown={walk} />
      )}
    </section>
  );
}

/**
 * The widths double as React keys for the placeholder rows, so each may occur only once.
 */
const widths = ['w-40', 'w-28', 'w-36', 'w-44', 'w-24', 'w-32'];

/**
 * The bars say nothing to a screen reader, so the label on the status element tells that the list
 * is loading.
 */
function Skeleton() {
  return (
    <div role="status" aria-label={text.loading}>
      {widths.map((width) => (
        <div key={width} className="flex h-7 items-center gap-2 px-2">
          <span className="size-4 rounded-sm bg-line" />
          <span className={`h-2.5 rounded-sm bg-line ${width}`} />
        </div>
      ))}
    </div>
  );
}
