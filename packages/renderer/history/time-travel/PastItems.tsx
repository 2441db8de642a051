/*
 * Lists the folders and objects of one moment in a virtual table that can be walked with the
 * keyboard. Folders and objects are joined into one array, and an index into it is what the
 * virtualizer, the current row and the `data-row` attribute have in common. A key press first
 * changes the current row, which forces that row to be mounted, and only then can the focus move
 * there. Restores run through one shared hook, so one that is pending blocks the restore buttons
 * of all rows.
 */
import type { PastFolder, PastFolderView, PastObject } from '@corvane/bridge/history/timeTravel.ts';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useVersionRestore } from '../../bucket-settings/index.ts';
import { ColumnHead, ObjectTable, ObjectTableFrame, rowAfterKey } from '../../objects/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { shortenName } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { restoreRefused } from '../versions/versionNotices.ts';
import { PastFolderRow, PastObjectRow, pastActions } from './PastItemRow.tsx';

interface Props {
  bucketName: string;
  view: PastFolderView;
  /** Gets the folder's prefix. */
  onOpenFolder: (prefix: string) => void;
}

/** In pixels. */
const rowHeight = 32;

/** What a folder held. Only the rows in sight are mounted, and the one that the keyboard is in. */
export function PastItems({ bucketName, view, onOpenFolder }: Props) {
  // Folders come first. With 10 folders and 1,990 objects, index 10 is the first object and 1,999
  // the last.
  const items: (PastFolder | PastObject)[] = [...view.folders, ...view.objects];
  const body = useRef<HTMLTableSectionElement>(null);
  // The index of the row that Tab leads to. It follows the focus, and starts at the first row.
  const [current, setCurrent] = useState(0);
  // Where the list begins within the scrolled content, in pixels. It is measured after every
  // render, which does not loop, because setting the same number again brings no further change.
  const [offset, setOffset] = useState(0);
  const restore = useVersionRestore(bucketName, describeRestore, restoreRefused);
  const isReadOnly = useReadOnlyProfileGuard();

  const rows = useVirtualizer({
    count: items.length,
    // The dialog's body scrolls, not the table. It can be found only once the table body is
    // mounted.
    getScrollElement: () => body.current?.closest('[data-slot=dialog-body]') ?? null,
    getItemKey: (index) => items[index]!.key,
    estimateSize: () => rowHeight,
    scrollMargin: offset,
    overscan: 8,
    // Adds the current row to those in sight, or scrolling away would unmount it and lose the
    // focus. With rows 100 to 110 in sight, an overscan of 8 and current row 0, this gives 0 and
    // 92 to 118. The set drops a double, and the sorting keeps the rows in document order.
    rangeExtractor: (range) =>
      [...new Set([...defaultRangeExtractor(range), current])].sort((one, other) => one - other),
  });
  // What stands above the list comes and goes.
  useLayoutEffect(() => setOffset(body.current!.offsetTop));

  // The first render has no scroll element yet and so may draw no rows; the effect waits for them.
  const isDrawn = rows.getVirtualItems().length > 0;
  // When the focused element is removed, the focus falls back to something around the list. Only
  // then is the first row focused, so a field or button elsewhere keeps the focus.
  useEffect(() => {
    // The folder that was opened had the focus, and is gone.
    if (isDrawn && document.activeElement?.contains(body.current)) focusRow(body.current, 0);
  }, [isDrawn]);

  const walk = (event: KeyboardEvent) => {
    // Keys pressed on a button within a row have another target and do not move the row.
    const isRow = (event.target as HTMLElement).dataset.row !== undefined;
    const next = isRow ? rowAfterKey(event.key, current, items.length, 10) : undefined;
    // Keys that lead to no row, and those held with a modifier, keep their usual effect.
    if (next === undefined || event.altKey || event.ctrlKey || event.metaKey) return;
    event.preventDefault();
    // The next row may be far out of sight and not mounted, as after End. Rendering at once brings
    // it in through `rangeExtractor`; without that, `focusRow` would find nothing.
    flushSync(() => setCurrent(next));
    focusRow(body.current, next);
  };

  return (
    <ObjectTableFrame>
      <HeldBack view={view} />
      <ObjectTable
        aria-label="Folder as it was"
        aria-rowcount={items.length + 1}
        // The headings stop below the moment and the path.
        className="[&>thead>tr]:px-1.5 [&>thead]:top-19 [&>thead]:bg-floating"
      >
        <thead>
          <tr>
            <ColumnHead column="icon" />
            <ColumnHead column="name">Name</ColumnHead>
            <ColumnHead column="size">Size</ColumnHead>
            <ColumnHead column="lastModified">Modified</ColumnHead>
            <th scope="col" className={pastActions}>
              <span className="sr-only">Actions</span>
            </th>
          </tr>
        </thead>
        <tbody ref={body} onKeyDown={walk} className="relative" style={{ height: rows.getTotalSize() }}>
          {rows.getVirtualItems().map(({ index, key, start }) => {
            const item = items[index]!;
            // `start` includes the scroll margin, but `top` counts from the table body. With an
            // offset of 200, a start of 232 becomes 32, the place of the second row.
            const row = {
              index,
              top: start - offset,
              isCurrent: index === current,
              onFocus: () => setCurrent(index),
            };
            // Only objects have a `versionId`, so this tells the two kinds apart for the compiler
            // as well.
            return 'versionId' in item ? (
              <PastObjectRow
                key={key}
                {...row}
                bucketName={bucketName}
                object={item}
                isBlocked={isReadOnly || restore.isPending}
                onRestore={restore.run}
              />
            ) : (
              <PastFolderRow key={key} {...row} folder={item} onOpen={() => onOpenFolder(item.key)} />
            );
          })}
        </tbody>
      </ObjectTable>
    </ObjectTableFrame>
  );
}

/**
 * Does nothing if the list or the row is not mounted. The browser scrolls the row into view as it
 * gets the focus.
 */
function focusRow(list: Element | null, index: number): void {
  list?.querySelector<HTMLElement>(`[data-row="${index}"]`)?.focus();
}

/**
 * Names the last part of the key: '2026/a.txt' gives 'a.txt'. A key that ends in a slash has an
 * empty last part, so the whole key is taken.
 */
const describeRestore = ({ key = '' }) => ({
  title: 'Restored',
  message: `${shortenName(key.split('/').at(-1) || key)} restored from this point in time.`,
});

/** Says what of a very large folder is not listed. */
function HeldBack({ view }: { view: PastFolderView }) {
  const { folders, folderCount, objects, objectCount } = view;
  const part = (shown: readonly unknown[], count: number) =>
    `${formatCount(shown.length)} of ${formatCount(count)}`;
  // Names just the lists that are shorter than their counts: 1,990 of 2,500 objects are mentioned,
  // while 10 of 10 folders give `false` and are filtered out.
  const cut = [
    folders.length < folderCount && `${part(folders, folderCount)} folders`,
    objects.length < objectCount && `${part(objects, objectCount)} objects`,
  ].filter(Boolean);
  if (cut.length === 0) return null;
  return (
    <p className="px-2 py-2 text-muted text-xs">
      Showing {cut.join(' and ')} in this folder. Drill into a subfolder to see more.
    </p>
  );
}
