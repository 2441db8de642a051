import { useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { BucketIcon } from './BucketIcon.tsx';
import { text } from './text.ts';

interface Props {
  names: string[];
  /** The selected row, or -1. */
  row: number;
  onSelect: (bucket: string) => void;
  onKeyDown: (event: KeyboardEvent) => void;
}

const rowHeight = 28;

/** The id of a row's element, for those who point at the selected one. */
export const rowId = (row: number) => `bucket-${row}`;

/** The list itself. Only the rows in sight are drawn, since an account can have thousands of buckets. */
export function BucketRows({ names, row, onSelect, onKeyDown }: Props) {
  const box = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: names.length,
    getScrollElement: () => box.current,
    estimateSize: () => rowHeight,
    overscan: 10,
  });

  useEffect(() => {
    if (row >= 0) rows.scrollToIndex(row);
  }, [rows, row]);

  return (
    <div
      ref={box}
      role="listbox"
      aria-label={text.buckets}
      aria-activedescendant={row < 0 ? undefined : rowId(row)}
      tabIndex={0}
      onKeyDown={onKeyDown}
      className="group/list -mr-2 mb-2 min-h-0 flex-1 overflow-y-auto outline-none [scrollbar-gutter:stable]"
    >
      <div role="presentation" className="relative" style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start }) => {
          const name = names[index]!;
          return (
            // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus and names its active row
            <div
              key={name}
              id={rowId(index)}
              role="option"
              aria-selected={index === row}
              aria-posinset={index + 1}
              aria-setsize={names.length}
              data-active={index === Math.max(row, 0) || undefined}
              title={name}
              onMouseDown={() => onSelect(name)}
              style={{ height: rowHeight, top: start }}
              className="group absolute inset-x-0 flex items-center gap-2 rounded-md px-2 -outline-offset-2 outline-accent hover:bg-hover aria-selected:bg-selected group-focus-visible/list:data-active:outline-2"
            >
              <BucketIcon className="size-4 shrink-0 text-muted group-aria-selected:text-accent" />
              <span className="truncate">{name}</span>
            </div>
          );
        })}
      </div>
    </div>
  );
}
