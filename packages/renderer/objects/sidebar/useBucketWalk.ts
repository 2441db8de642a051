import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { rowAfterKey, rowAfterTyping } from './walkThroughRows.ts';

interface Rows {
  /** What tells each row from all others. */
  keys: readonly string[];
  /** The bucket of each row; the keys pass over a row that has none. */
  names: readonly (string | undefined)[];
  /** The key of the selected row. */
  selected: string | undefined;
  rowHeight: number;
  /** The height of the rows without a bucket, one of which always covers the list's top. */
  headingHeight?: number;
}

/** After this pause in typing, in milliseconds, the next letter begins a new name. */
const typingPause = 1000;

/**
 * A scrolling list of buckets, of which only those in sight are mounted: an account can have thousands. Their names
 * wrap, so that the rows differ in height. The keys walk through them; Enter opens one.
 */
export function useBucketWalk({ keys, names, selected, rowHeight, headingHeight = 0 }: Rows) {
  const box = useRef<HTMLDivElement>(null);
  const typing = useRef({ text: '', at: 0 });
  const [walkedTo, setWalkedTo] = useState<{ key: string; row: number }>();
  /** Where the row is, or the bucket that stands in its place when it is gone. */
  const rowOrNeighbour = ({ key, row }: { key: string; row: number }) =>
    keys.includes(key)
      ? keys.indexOf(key)
      : names.findLastIndex((name, index) => index <= row && name !== undefined);
  const selectedRow = selected === undefined ? -1 : keys.indexOf(selected);
  const walkedRow = walkedTo ? rowOrNeighbour(walkedTo) : -1;
  const firstRow = names.findIndex((name) => name !== undefined);
  /** The one row that the Tab key stops at. */
  const tabStop = walkedRow >= 0 ? walkedRow : selectedRow >= 0 ? selectedRow : firstRow;

  const rows = useVirtualizer({
    count: keys.length,
    getScrollElement: () => box.current,
    getItemKey: useCallback((row: number) => keys[row]!, [keys]),
    estimateSize: (row) => (names[row] === undefined ? headingHeight : rowHeight),
    scrollPaddingStart: headingHeight,
    overscan: 10,
    // A row that has the focus keeps it when it is scrolled away.
    rangeExtractor: (range) =>
      [...new Set([...defaultRangeExtractor(range), ...(tabStop >= 0 ? [tabStop] : [])])].sort(
        (one, other) => one - other,
      ),
  });

  // When this height changes, that of all rows does.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => rows.measure(), [rows, rowHeight]);

  const showSelected = useEffectEvent(() => {
    if (selectedRow >= 0) rows.scrollToIndex(selectedRow);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bucket was selected, maybe elsewhere
  useEffect(() => {
    showSelected();
    setWalkedTo(undefined);
  }, [selected]);

  const show = (key: string) => {
    const row = keys.indexOf(key);
    rows.scrollToIndex(row);
    setWalkedTo({ key, row });
  };

  const rowAfterLetter = (
    { key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent,
    among: string[],
    row: number,
  ) => {
    if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return undefined;
    const { text, at } = typing.current;
    typing.current = { text: timeStamp - at < typingPause ? text + key : key, at: timeStamp };
    return rowAfterTyping(among, typing.current.text, row);
  };
  const walk = (event: KeyboardEvent) => {
    const target = event.target as HTMLElement;
    // A row's menu has keys of its own.
    if (event.defaultPrevented || !target.matches('li button:first-of-type')) return;
    const focused = Number(target.closest('li')!.dataset.index);
    const stops = [...names.entries()].flatMap(([row, name]) => (name === undefined ? [] : { row, name }));
    const from = stops.findIndex(({ row }) => row === focused);
    const buckets = stops.map(({ name }) => name);
    const next = rowAfterKey(event.key, from, stops.length) ?? rowAfterLetter(event, buckets, from);
    if (next === undefined) return;
    event.preventDefault();
    const { row } = stops[next]!;
    flushSync(() => setWalkedTo({ key: keys[row]!, row }));
    rows.scrollToIndex(row);
    box.current?.querySelector<HTMLElement>(`[data-index="${row}"] button`)?.focus({ preventScroll: true });
  };

  return { box, rows, selectedRow, tabStop, walk, show };
}
