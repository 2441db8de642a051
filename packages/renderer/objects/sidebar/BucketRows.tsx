/*
 * Lists the bucket names in a scrolling box and mounts just the rows that the virtualizer returns.
 * `useBucketWalk` gives the box, the rows, the tab stop and the key handler, and its `show` goes
 * on to `useNewBucket`. Rows are placed absolutely in a list as tall as all of them together, so
 * the scroll bar fits the full length.
 */
import { useTranslation } from '../../window/index.ts';
import { BucketRow } from './BucketRow.tsx';
import { useBucketWalk } from './useBucketWalk.ts';
import { useNewBucket } from './useNewBucket.ts';

interface Props {
  names: string[];
  selected: string | undefined;
  isSidebarOpen: boolean;
  onSelect: (name: string) => void;
}

/** The buckets of the connection. */
export function BucketRows({ names, selected, isSidebarOpen, onSelect }: Props) {
  const { t } = useTranslation();
  // A starting height in pixels. Mounted rows are measured, so a name that wraps can take more
  // than 28.
  const rowHeight = isSidebarOpen ? 28 : 36;
  const { box, rows, selectedRow, tabStop, walk, show } = useBucketWalk({
    keys: names,
    names,
    selected,
    rowHeight,
  });
  useNewBucket(names, show);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hands the focus on
    <div
      ref={box}
      tabIndex={-1}
      // When the row that has the keyboard is deleted, the list gets it, and gives it to the next one.
      onFocus={({ target, currentTarget }) => {
        // Focus events bubble in React, so without this test focus on a row's menu button would
        // jump to the tab stop. An empty list has no match, and the focus stays on the box.
        if (target === currentTarget) currentTarget.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
      }}
      className="h-full overflow-y-auto pl-2 outline-none [scrollbar-gutter:stable]"
    >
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
