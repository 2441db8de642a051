/*
 * Holds the query and the highlighted row, and turns keys and clicks into a run or a jump to the
 * documentation. The items are ranked by the query, and the result goes to the list, which reports
 * pointer moves and clicks back. The focus never has to leave the field, since it names the
 * highlighted row by an id built from the list's id and the row's place.
 */
import { Search } from 'lucide-react';
import { type KeyboardEvent, useId, useMemo, useState } from 'react';
import { KeyHint } from '../../ui/index.ts';
import type { CatalogEntry } from '../../window/index.ts';
import { PaletteKeys } from './PaletteKeys.tsx';
import { PaletteList } from './PaletteList.tsx';
import type { CommandPaletteProps } from './paletteContext.ts';
import type { PaletteItem } from './paletteItem.ts';
import { rankPaletteItems } from './rankPaletteItems.ts';
import { usePaletteItems } from './usePaletteItems.ts';

interface PaletteSearchProps extends Pick<CommandPaletteProps, 'currentWorkspace' | 'selectedBucket'> {
  initialQuery: string;
  recentCommands: readonly string[];
  onRun: (item: PaletteItem) => void;
  onOpenDocs: (docs: CatalogEntry['docs']) => void;
}

/** The palette's search field, and under it what it finds. */
export function PaletteSearch({ initialQuery, onRun, onOpenDocs, ...sources }: PaletteSearchProps) {
  const listId = useId();
  // The initial query is read on mounting only, so the parent gives a new key for each opening.
  const [query, setQuery] = useState(initialQuery);
  // The highlighted row. The list follows the keys to it; the pointer is there already.
  const [chosen, setChosen] = useState({ index: 0, byKey: true });
  const items = usePaletteItems(sources);
  // Ranked again only when the items or the query change, not when the highlight moves.
  const found = useMemo(() => rankPaletteItems(items, query), [items, query]);
  // The list can become shorter while it shows.
  const index = Math.min(chosen.index, found.length - 1);

  // With nothing found the index is -1, so Enter passes undefined here and nothing happens. An
  // item without documentation runs even with Shift.
  const open = (item: PaletteItem | undefined, withShift: boolean) => {
    if (withShift && item?.docs) onOpenDocs(item.docs);
    else if (item) onRun(item);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // An input method's suggestions are chosen with the same keys.
    if (event.nativeEvent.isComposing) return;
    // Steps start from the clamped index, not the stored one: if row 9 was chosen and 4 rows are
    // left, the index is 3 and Up leads to 2. Each press stores a new object, so the list scrolls
    // to the row even if its index is the same.
    if (event.key === 'ArrowDown') setChosen({ index: Math.min(index + 1, found.length - 1), byKey: true });
    else if (event.key === 'ArrowUp') setChosen({ index: Math.max(index - 1, 0), byKey: true });
    else if (event.key === 'Enter') open(found[index], event.shiftKey);
    else return;
    // Otherwise the arrows would also move the text cursor. Other keys have returned above and
    // type as usual.
    event.preventDefault();
  };

  return (
    <>
      <div data-slot="command-palette-search" className="flex items-center gap-3 border-line border-b px-4">
        <Search aria-hidden className="size-4 shrink-0 text-muted" />
        <input
          role="combobox"
          aria-label="Search commands"
          aria-expanded={found.length > 0}
          aria-controls={listId}
          aria-autocomplete="list"
          aria-activedescendant={found.length > 0 ? `${listId}-${index}` : undefined}
          placeholder="Type a command, bucket, or object…"
          autoComplete="off"
          spellCheck={false}
          className="h-12 min-w-0 flex-1 bg-transparent text-base outline-none"
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            // A new query makes new results, so the highlight goes back to the best one and the
            // list scrolls to it.
            setChosen({ index: 0, byKey: true });
          }}
          onKeyDown={onKeyDown}
        />
        <KeyHint aria-hidden>esc</KeyHint>
      </div>
      <PaletteList
        id={listId}
        items={found}
        highlighted={index}
        chosen={chosen}
        onHighlight={(row) => setChosen({ index: row, byKey: false })}
        onOpen={open}
      />
      <PaletteKeys />
    </>
  );
}
