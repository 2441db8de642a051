/*
 * Draws one section for each account, with its heading, an optional note and its bucket buttons,
 * inside a single scrolled box. The listings are flattened into numbered lines, and
 * `useBucketWalk` takes these lines and gives back the virtual rows, the selected row, the tab
 * stop and the key handler. Rendering goes the other way: each section picks its own lines out of
 * the mounted ones by their index. A click hands the bucket's name and its account to the parent.
 */
import { useMemo } from 'react';
import type { SavedAccount } from '../../connections/index.ts';
import { useTranslation } from '../../window/index.ts';
import { BucketButton } from '../sidebar/BucketButton.tsx';
import { useBucketWalk } from '../sidebar/useBucketWalk.ts';
import { useNewBucket } from '../sidebar/useNewBucket.ts';
import { AccountHeading } from './AccountHeading.tsx';
import { AccountNote } from './AccountNote.tsx';
import { keyOfBucket, linesOf } from './linesOf.ts';
import type { AccountListing } from './useUnifiedBuckets.ts';

interface Props {
  listings: AccountListing[];
  /**
   * A bucket of the active listing; without an active listing no line is taken as selected.
   */
  selectedBucket: string | undefined;
  onSelect: (bucket: string, account: SavedAccount) => void;
}

/**
 * In pixels, for a bucket's line; a heading's line is given `space` on top of it, 36 in all.
 */
const rowHeight = 28;
/** Above each account, in pixels. */
const space = 8;

/** The buckets of all saved accounts, account after account. The heading of the one in sight stays on top. */
export function UnifiedAccountsList({ listings, selectedBucket, onSelect }: Props) {
  const { t } = useTranslation();
  // `keys` and `names` run in parallel, so one line index fits both; headings and notes have no
  // name.
  const { keys, names, sections } = useMemo(() => linesOf(listings), [listings]);
  const active = listings.find(({ isActive }) => isActive);
  const { box, rows, selectedRow, tabStop, walk, show } = useBucketWalk({
    keys,
    names,
    selected:
      active && selectedBucket !== undefined ? keyOfBucket(active.account.id, selectedBucket) : undefined,
    rowHeight,
    headingHeight: rowHeight + space,
  });
  useNewBucket(active?.buckets, (bucket) => active && show(keyOfBucket(active.account.id, bucket)));
  const mounted = rows.getVirtualItems();
  // The `end` of the last section is one past the last line and has no measurement, so the total
  // size stands in for it and closes that section.
  const topOf = (line: number) => rows.measurementsCache[line]?.start ?? rows.getTotalSize();

  return (
    <div ref={box} className="h-full overflow-y-auto pl-2 [scrollbar-gutter:stable]">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the buttons within */}
      <div onKeyDown={walk} className="relative" style={{ height: rows.getTotalSize() }}>
        {sections.map(({ listing, heading, firstBucket, end }) => {
          const { account, name } = listing;
          // The gap above a heading belongs to its line but not to its section. With two accounts,
          // three buckets in the first and heights as estimated, the second heading's line starts
          // at 36 + 3 × 28 = 120: the first section has top 8 and height 112, the second has top
          // 128.
          const top = topOf(heading) + space;
          // A line's start counts from the top of the whole list, but it is placed within its
          // section, so the section's top comes off: a first bucket starting at 36 in a section at
          // 8 lies at 28, right below the heading. The virtualizer reads `data-index` to know
          // which line it measures.
          const place = (line: { index: number; start: number }) => ({
            ref: rows.measureElement,
            'data-index': line.index,
            className: 'absolute inset-x-0',
            style: { top: line.start - top },
          });
          // The heading's own line is left out, because the section draws its heading whether that
          // line is mounted or not.
          const lines = mounted.filter(({ index }) => index > heading && index < end);
          // Without a note `firstBucket` is `heading + 1`, so no line fits between them and
          // nothing is found.
          const note = lines.find(({ index }) => index < firstBucket);
          return (
            <section
              key={account.id}
              aria-label={t('sidebar.unified.account', { label: name })}
              className="absolute inset-x-0"
              style={{ top, height: topOf(end) - top }}
            >
              <AccountHeading listing={listing} />
              {note && (
                <div {...place(note)}>
                  <AccountNote listing={listing} />
                </div>
              )}
              <ul>
                {lines
                  .filter((line) => line !== note)
                  .map((line) => {
                    // Lines from `firstBucket` up to `end` were all added with a name, so this is
                    // never undefined. As only some of the buckets are in the document, the item
                    // states its position and the size of the full set itself.
                    const bucket = names[line.index]!;
                    return (
                      <li
                        key={line.key}
                        {...place(line)}
                        aria-posinset={line.index - firstBucket + 1}
                        aria-setsize={end - firstBucket}
                      >
                        <BucketButton
                          name={bucket}
                          label={t('sidebar.unified.openBucket', { bucket, label: name })}
                          isActive={line.index === selectedRow}
                          isTabStop={line.index === tabStop}
                          onClick={() => onSelect(bucket, account)}
                        />
                      </li>
                    );
                  })}
              </ul>
            </section>
          );
        })}
      </div>
    </div>
  );
}
