/*
 * Draws the listed objects as a grid of cards, with only the rows in and near the visible part in
 * the document. The measured width gives the number of columns, and from it follow the row count,
 * the items of each row and the steps of the keys. Callers count in items while useVirtualRows
 * counts in grid rows, so whatever passes between them is multiplied or divided by the columns.
 * Through the handle, the owner of the list scrolls to an item and asks where a key leads.
 */
import {
  memo,
  type RefObject,
  useCallback,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { HintArea, useVirtualRows } from '../../ui/index.ts';
import { type ListViewProps, useNearEnd, useStartAtTop } from '../browser/listView.ts';
import { GalleryCard } from './GalleryCard.tsx';
import { GalleryHead } from './GalleryHead.tsx';
import { GALLERY_GAP, galleryColumnCount, nextGridIndexForKey } from './galleryGrid.ts';
import type { ThumbnailLoader } from './thumbnailLoader.ts';
import { useThumbnailsInSight } from './useThumbnailsInSight.ts';

/** In pixels, until the first row is measured. */
const GALLERY_ESTIMATED_ROW_HEIGHT = 212;
/**
 * Has to match the height of GalleryHead, which sticks to the top of the scroll box: as scroll
 * padding it keeps a row from ending up beneath the head.
 */
const headHeight = 36;
/** At either side of the cards. */
const padding = 12;

interface Props extends ListViewProps {
  bucketName: string;
  loader: ThumbnailLoader;
}

/** The shown objects as cards with thumbnails. */
export const ObjectGallery = memo(function ObjectGallery(props: Props) {
  const { handle, box, label, bucketName, loader, items, actions, selected, onDrawn } = props;
  const grid = useRef<HTMLTableSectionElement>(null);
  // The grid doesn't exist at the first rendering, so its width is worked out from the scroll box:
  // 800 pixels less 12 at either side are 776.
  const width = useWidth(grid, (box.current?.clientWidth ?? 0) - 2 * padding);
  const columns = galleryColumnCount(width);
  const inSight = useThumbnailsInSight(loader);

  useStartAtTop(box);
  const rows = useVirtualRows({
    count: Math.ceil(items.length / columns),
    estimatedRowHeight: GALLERY_ESTIMATED_ROW_HEIGHT,
    overscan: 2,
    enabled: true,
    scrollRef: box,
    listRef: grid,
    scrollPaddingTop: headHeight,
  });
  const { start, end, paddingTop, paddingBottom, rowHeight, measureRow, scrollToIndex } = rows;
  // Cards grow with the grid, so that each width has rows of another height.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new function measures anew
  const measureFirst = useCallback((row: Element | null) => measureRow(row), [measureRow, width]);

  // Without a dependency list the handle is made anew after each rendering, so that its functions
  // use the current columns, items and row height. With 4 columns, item 10 is in row 2.
  useImperativeHandle(handle, () => ({
    scrollToRow: (index) => scrollToIndex(Math.floor(index / columns)),
    rowAfter(key, index) {
      // One row less than fits, so that a page overlaps the last, but at least one, so that a low
      // window still moves. In 780 pixels, 3 rows of 212 fit and a page is 2.
      const pageRows = Math.max(1, Math.floor((box.current?.clientHeight ?? 600) / rowHeight) - 1);
      // An index below 0 means that there is no current card, and a key that leads on then goes to
      // the first. An empty answer passes through unchanged, and so does 0.
      const next = nextGridIndexForKey({ key, index, columns, count: items.length, pageRows });
      return next && (index < 0 ? 0 : next);
    },
  }));
  // Has no dependency list either, so onDrawn runs after each rendering, before the browser
  // paints.
  useLayoutEffect(onDrawn);

  // Turns the end of the drawn rows into an item index. It can pass the number of items: 11 in 4
  // columns fill 3 rows, which gives 12.
  useNearEnd(props, end * columns);

  return (
    <HintArea style={{ paddingInline: padding }}>
      <GalleryHead {...props} />
      <table
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: the keys walk from cell to cell
        role="grid"
        aria-label={label}
        aria-rowcount={Math.ceil(items.length / columns)}
        aria-colcount={columns}
        className="block"
      >
        <tbody ref={grid} className="block" style={{ paddingTop, paddingBottom }}>
          {Array.from({ length: end - start }, (_, offset) => {
            const row = start + offset;
            const first = row * columns;
            return (
              <tr
                key={row}
                ref={offset === 0 ? measureFirst : undefined}
                aria-rowindex={row + 1}
                className="grid"
                style={{
                  gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
                  gap: GALLERY_GAP,
                  paddingBottom: GALLERY_GAP,
                }}
              >
                {items.slice(first, first + columns).map((item, column) => (
                  <GalleryCard
                    key={item.key}
                    item={item}
                    index={first + column}
                    bucketName={bucketName}
                    loader={loader}
                    inSight={inSight}
                    actions={actions}
                    isSelected={selected.has(item.key)}
                    isInspected={item.key === props.inspectedKey}
                    isDeletePending={props.deletedKeys.has(item.key)}
                    isDownloadPending={props.downloadedKeys.has(item.key)}
                  />
                ))}
              </tr>
            );
          })}
        </tbody>
      </table>
    </HintArea>
  );
});

/** An element's width, which is as expected when it is first drawn. */
function useWidth(element: RefObject<HTMLElement | null>, expected: number): number {
  const [width, setWidth] = useState(expected);
  useLayoutEffect(() => {
    const measured = element.current!;
    // A hidden gallery has no width, and will be as wide as before.
    const measure = () => setWidth((before) => measured.clientWidth || before);
    // Measuring at once corrects a wrong expectation before anything is painted; the observer then
    // follows later changes.
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(measured);
    return () => observer.disconnect();
  }, [element]);
  return width;
}
