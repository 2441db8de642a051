/*
 * Draws a folder's entries as a grid of which few rows are mounted, and handles moving, selecting
 * and opening by keyboard or pointer. One row is current: it stays mounted when scrolled out of
 * sight, so that the focus in it is not lost. Selection lives in the pane and changes through
 * select, whereas the current row and the range's anchor are local and begin anew with each
 * folder. Opening a folder focuses the scrolling box first; the list that follows finds the focus
 * there and moves it to its own current row.
 */
import { pressedLetter } from '@corvane/bridge/pressedLetter.ts';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, type RefObject, useEffect, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import {
  ColumnHead,
  ObjectTable,
  ObjectTableFrame,
  rowAfterKey,
  toggleSelectionRange,
} from '../../objects/index.ts';
import { Checkbox } from '../../ui/index.ts';
import { localPlace, s3Place } from '../places.ts';
import type { PaneListing } from './listPane.ts';
import { PaneRow, sizeColumn } from './PaneRow.tsx';
import type { Pane } from './usePane.ts';

interface Props {
  pane: Pane;
  listing: PaneListing;
  /** What scrolls. */
  box: RefObject<HTMLElement | null>;
}

/** In pixels; the heading is as high. */
const rowHeight = 32;

/** The entries of a folder. Only the rows in sight are mounted, and the one that the keyboard is in. */
export function PaneList({ pane, listing, box }: Props) {
  const { side, state, isShownOld, cameFrom, goTo, select } = pane;
  const { entries, place } = listing;
  const { selected } = state;
  // Built from the place of the listing, not from the pane's state, which can already be elsewhere
  // while old entries are shown.
  const placeOf = (folderKey: string) =>
    place.kind === 's3' ? s3Place(place.bucket, folderKey) : localPlace(folderKey);
  const body = useRef<HTMLTableSectionElement>(null);
  const allId = useId();
  // Who comes back from a folder goes on from there.
  const [last, setCurrent] = useState(() =>
    Math.max(
      0,
      entries.findIndex(({ key, isFolder }) => isFolder && cameFrom.startsWith(placeOf(key).prefix)),
    ),
  );
  // A refresh may shorten the list: with row 9 remembered and 4 entries left, row 3 is current. An
  // empty list would give -1, so this must not be drawn without entries.
  const current = Math.min(last, entries.length - 1);
  /** Where a range begins. */
  const [anchorKey, setAnchor] = useState<string>();
  const rows = useVirtualizer({
    count: entries.length,
    getScrollElement: () => box.current,
    // Rows are known by their entry's key, so they keep their identity when a refresh shifts their
    // positions.
    getItemKey: (index) => entries[index]!.key,
    estimateSize: () => rowHeight,
    scrollMargin: rowHeight,
    scrollPaddingStart: rowHeight,
    overscan: 8,
    // Adds the current row to those in sight. With rows 40 to 50 visible, the overscan gives 32 to
    // 58; if row 3 is current, the result is 3, then 32 to 58. The set drops a duplicate, and
    // sorting keeps the rows in document order.
    rangeExtractor: (range) =>
      [...new Set([...defaultRangeExtractor(range), current])].sort((one, other) => one - other),
  });

  // Finds mounted rows only; for another index it does nothing.
  const focusRow = (index: number) =>
    body.current?.querySelector<HTMLElement>(`[data-row="${index}"]`)?.focus();
  // Turns true once the virtualizer has measured the box. The effect below runs again at that
  // moment, as there is no row to focus before.
  const isDrawn = rows.getVirtualItems().length > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: later the keyboard moves by itself
  useEffect(() => {
    if (current > 0) rows.scrollToIndex(current);
    // The folder that was opened had the keyboard, and is gone.
    if (isDrawn && document.activeElement === box.current) focusRow(current);
  }, [isDrawn]);

  const orderedKeys = () => entries.map(({ key }) => key);
  const isAllSelected = entries.every(({ key }) => selected.has(key));
  // The range is worked out from the old anchor; then the toggled row becomes the anchor, so a
  // following range begins there.
  const toggle = (targetKey: string, range: boolean) => {
    select(toggleSelectionRange({ orderedKeys: orderedKeys(), selected, anchorKey, targetKey, range }));
    setAnchor(targetKey);
  };
  const openPaneFolder = (key: string) => {
    // The row that had the focus is about to go. Focusing the box keeps the keyboard in this pane,
    // without a jump of the scroll position.
    box.current?.focus({ preventScroll: true });
    goTo(placeOf(key));
  };

  const press = (event: KeyboardEvent) => {
    const { key, shiftKey, altKey, repeat } = event;
    const hasCommand = event.ctrlKey || event.metaKey;
    const { key: currentKey, isFolder } = entries[current]!;
    // With Alt, Ctrl or Meta held, a key never moves the current row, which leaves such
    // combinations to the branches below or to the browser.
    const next = altKey || hasCommand ? undefined : rowAfterKey(key, current, entries.length, 10);
    if (next !== undefined) {
      // The target may be far out of sight and not mounted. Rendering at once brings it into the
      // range as the current row, so that the next line can find and focus it.
      flushSync(() => setCurrent(next));
      focusRow(next);
      // Both ends are included in either direction: from row 5 up to row 3 this takes 3, 4 and 5.
      // With Shift they are added to the selection, and moving back removes none.
      const passed = orderedKeys().slice(Math.min(current, next), Math.max(current, next) + 1);
      if (shiftKey) select(new Set([...selected, ...passed]));
    } else if (hasCommand && pressedLetter(event) === 'a') select(new Set(orderedKeys()));
    else if (key === ' ') toggle(currentKey, shiftKey);
    else if (key === 'Enter' && isFolder && !repeat) openPaneFolder(currentKey);
    else return;
    // Reached only by handled keys: Space does not scroll the box as well, while a key such as Tab
    // has returned above and keeps its usual effect.
    event.preventDefault();
  };

  return (
    <ObjectTableFrame>
      <ObjectTable
        role="grid"
        inert={isShownOld}
        aria-label={`Objects in ${side} pane`}
        aria-multiselectable
        aria-rowcount={entries.length + 1}
      >
        <thead>
          <tr>
            <ColumnHead column="select" className="grid place-items-center">
              <Checkbox
                id={allId}
                aria-label={`Select all objects in ${side} pane`}
                checked={isAllSelected || (entries.some(({ key }) => selected.has(key)) && 'indeterminate')}
                onCheckedChange={() => select(new Set(isAllSelected ? [] : orderedKeys()))}
              />
            </ColumnHead>
            <ColumnHead column="name" className="pl-1">
              <label htmlFor={allId}>Select all</label>
            </ColumnHead>
            <ColumnHead column="size" className={`${sizeColumn} @max-sm:block`}>
              Size
            </ColumnHead>
          </tr>
        </thead>
        <tbody ref={body} onKeyDown={press} className="relative" style={{ height: rows.getTotalSize() }}>
          {rows.getVirtualItems().map(({ index, key, start }) => {
            // The virtualizer's start counts the heading, but the rows are placed within the body.
            // Row 3 starts at 32 + 3 × 32 = 128 and so gets a top of 96.
            const entry = entries[index]!;
            return (
              <PaneRow
                key={key}
                side={side}
                entry={entry}
                index={index}
                top={start - rowHeight}
                isCurrent={index === current}
                isSelected={selected.has(entry.key)}
                onFocus={() => setCurrent(index)}
                onToggle={(range) => toggle(entry.key, range)}
                onOpen={() => openPaneFolder(entry.key)}
              />
            );
          })}
        </tbody>
      </ObjectTable>
    </ObjectTableFrame>
  );
}
