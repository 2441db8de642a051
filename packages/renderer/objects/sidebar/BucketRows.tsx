import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from '../../window/index.ts';
import { BucketRow } from './BucketRow.tsx';
import { rowAfterKey, rowAfterTyping } from './walkThroughRows.ts';

interface Props {
  names: string[];
  selected: string | undefined;
  isSidebarOpen: boolean;
  onSelect: (name: string) => void;
}

/** After this pause in typing, in milliseconds, the next letter begins a new name. */
const typingPause = 1000;

/**
 * The buckets, of which only those in sight are mounted: an account can have thousands. Their names wrap, so that
 * the rows differ in height. The keys walk through them; Enter opens one.
 */
export function BucketRows({ names, selected, isSidebarOpen, onSelect }: Props) {
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const typing = useRef({ text: '', at: 0 });
  const [walkedTo, setWalkedTo] = useState<string>();
  const selectedRow = selected === undefined ? -1 : names.indexOf(selected);
  const walkedRow = walkedTo === undefined ? -1 : names.indexOf(walkedTo);
  const tabStop = Math.max(0, walkedRow >= 0 ? walkedRow : selectedRow);

  const rows = useVirtualizer({
    count: names.length,
    getScrollElement: () => box.current,
    getItemKey: (row) => names[row]!,
    estimateSize: () => (isSidebarOpen ? 28 : 36),
    overscan: 10,
    // A row that has the focus keeps it when it is scrolled away.
    rangeExtractor: (range) =>
      [...new Set([...defaultRangeExtractor(range), tabStop])].sort((one, other) => one - other),
  });

  // Other rows have other heights then.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => rows.measure(), [rows, isSidebarOpen]);

  const showSelected = useEffectEvent(() => {
    if (selectedRow >= 0) rows.scrollToIndex(selectedRow);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bucket was selected, maybe elsewhere
  useEffect(() => {
    showSelected();
    setWalkedTo(undefined);
  }, [selected]);

  const known = useRef(names);
  const showNew = useEffectEvent(() => {
    const before = new Set(known.current);
    known.current = names;
    const [name, ...others] = names.filter((each) => !before.has(each));
    if (name === undefined || others.length > 0) return;
    rows.scrollToIndex(names.indexOf(name));
    setWalkedTo(name);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a bucket that was just made is not left out of sight
  useEffect(() => showNew(), [names]);

  const typed = ({ key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
    if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return undefined;
    const { text, at } = typing.current;
    typing.current = { text: timeStamp - at < typingPause ? text + key : key, at: timeStamp };
    return rowAfterTyping(names, typing.current.text, tabStop);
  };
  const walk = (event: KeyboardEvent) => {
    // A row's menu has keys of its own.
    if (event.defaultPrevented || !(event.target as HTMLElement).matches('li button:first-of-type')) return;
    const row = rowAfterKey(event.key, tabStop, names.length) ?? typed(event);
    if (row === undefined) return;
    event.preventDefault();
    flushSync(() => setWalkedTo(names[row]));
    rows.scrollToIndex(row);
    box.current?.querySelector<HTMLElement>(`[data-index="${row}"] button`)?.focus({ preventScroll: true });
  };

  return (
    <div ref={box} className="h-full overflow-y-auto pl-2 [scrollbar-gutter:stable]">
      <ul
        aria-label={t('sidebar.buckets')}
        onKeyDown={walk}
        className="relative"
        style={{ height: rows.getTotalSize() }}
      >
        {rows.getVirtualItems().map(({ index, key, start }) => (
          <li
            key={key}
            ref={rows.measureElement}
            data-index={index}
            aria-posinset={index + 1}
            aria-setsize={names.length}
            className="absolute inset-x-0"
            style={{ top: start }}
          >
            <BucketRow
              name={names[index]!}
              isActive={index === selectedRow}
              isSidebarOpen={isSidebarOpen}
              isTabStop={index === tabStop}
              onSelect={onSelect}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}
