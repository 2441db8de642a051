import { useLayoutEffect, useMemo, useRef } from 'react';
import { useVirtualRows } from '../../ui/index.ts';
import { PaletteRow } from './PaletteRow.tsx';
import type { PaletteItem } from './paletteItem.ts';
import { paletteLines } from './paletteLines.ts';

interface PaletteListProps {
  /** The rows' ids are this one, "-" and their place. */
  id: string;
  items: readonly PaletteItem[];
  highlighted: number;
  /** Each new one that a key has chosen is brought into view. */
  chosen: { index: number; byKey: boolean };
  onHighlight: (index: number) => void;
  onOpen: (item: PaletteItem, withShift: boolean) => void;
}

/** What the palette found, by groups. Only the rows in sight are drawn. */
export function PaletteList({ id, items, highlighted, chosen, onHighlight, onOpen }: PaletteListProps) {
  const scrollRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<HTMLDivElement>(null);
  const lines = useMemo(() => paletteLines(items), [items]);
  const { start, end, paddingTop, paddingBottom, scrollToIndex } = useVirtualRows({
    count: lines.length,
    // Not measured, since the dialog that opens is drawn smaller at first.
    estimatedRowHeight: 40,
    overscan: 3,
    enabled: true,
    scrollRef,
    listRef,
  });
  const mounted = lines.slice(start, end);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines alone leave the list where it is
  useLayoutEffect(() => {
    if (!chosen.byKey) return;
    const line = lines.findIndex(({ index }) => index === chosen.index);
    if (line < 0) return;
    // Together with the heading, where a group begins.
    if (!lines[line - 1]?.item) scrollToIndex(line - 1);
    scrollToIndex(line);
  }, [chosen]);

  return (
    <div ref={scrollRef} className="max-h-[min(60dvh,480px)] overflow-y-auto px-2 pb-2">
      <p role="status" className="text-center text-muted not-empty:py-10">
        {items.length === 0 && 'No matches.'}
      </p>
      <div
        ref={listRef}
        id={id}
        role="listbox"
        aria-label="Results"
        style={{ paddingTop, paddingBottom }}
        className="-mt-1"
      >
        {[...Map.groupBy(mounted, ({ group }) => group)].map(([group, shown]) => (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
          <div key={group} role="group" aria-label={group}>
            {shown.map(({ item, index }) =>
              item ? (
                <PaletteRow
                  key={item.id}
                  id={`${id}-${index}`}
                  item={item}
                  isHighlighted={index === highlighted}
                  data-palette-index={index}
                  aria-posinset={index + 1}
                  aria-setsize={items.length}
                  onPointerMove={() => onHighlight(index)}
                  onClick={(event) => onOpen(item, event.shiftKey)}
                />
              ) : (
                <div
                  key="heading"
                  aria-hidden
                  className="flex h-10 items-end px-2 pb-1.5 font-medium text-muted text-xs"
                >
                  {group}
                </div>
              ),
            )}
          </div>
        ))}
      </div>
    </div>
  );
}
