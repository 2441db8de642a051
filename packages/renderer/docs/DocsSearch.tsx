/*
 * Searches as the reader types and shows the matches in a panel under the field. The text and
 * whether the panel is open are separate states: the matches follow from the text alone, and the
 * panel needs both. Typing opens it. Choosing a match, clearing, Escape or a press outside closes
 * it. The arrow keys move the real browser focus between the field and the matches, so no index of
 * an active match is kept.
 */
import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react';
import { SearchField } from '../ui/index.ts';
import type { DocsPageRecord } from './docsPage.ts';
import { searchDocsPages } from './searchDocsPages.ts';

interface Props {
  pages: readonly DocsPageRecord[];
  onSelectPage: (id: string) => void;
}

const listId = 'docs-search-results';
const panel =
  'absolute inset-x-0 top-full z-20 mt-1 rounded-md border border-line bg-floating shadow-floating';

/** Finds pages by any text in them. */
export function DocsSearch({ pages, onSelectPage }: Props) {
  const [query, setQuery] = useState('');
  const [isOpen, setOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  const found = useMemo(() => searchDocsPages(pages, query), [pages, query]);
  useEffect(() => {
    // A press inside the box must not close the panel: the option would be gone before its click
    // arrives.
    const close = ({ target }: MouseEvent) => box.current?.contains(target as Node) || setOpen(false);
    document.addEventListener('mousedown', close);
    return () => document.removeEventListener('mousedown', close);
  }, []);
  // Moves the focus by one. From the field, indexOf gives -1, so Down leads to option 0. Up from
  // option 0 asks for -1, finds nothing and goes back to the field. Down from the last option
  // finds nothing either, and the focus stays.
  const step = (event: KeyboardEvent, by: 1 | -1) => {
    // Read from the document at each key press, so the order is the one on screen. While the panel
    // is closed this is empty, even if there are matches.
    const options = [...box.current!.querySelectorAll<HTMLElement>('[role=option]')];
    const next = options[options.indexOf(document.activeElement as HTMLElement) + by];
    // Otherwise the key would also scroll the list or move the cursor in the field.
    if (next || by < 0) event.preventDefault();
    (next ?? (by < 0 ? box.current!.querySelector('input') : undefined))?.focus();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are for what is in it.
    <div
      ref={box}
      className="relative flex-1"
      onKeyDown={(event) => {
        // The text stays, so focusing the field again or typing on brings the panel back.
        if (event.key === 'Escape') setOpen(false);
        if (event.key === 'ArrowDown' && found.length) step(event, 1);
        if (event.key === 'ArrowUp' && found.length) step(event, -1);
      }}
    >
      <SearchField
        label="Search documentation"
        placeholder="Search docs..."
        role="combobox"
        aria-expanded={isOpen && found.length > 0}
        aria-controls={listId}
        aria-autocomplete="list"
        value={query}
        onChange={({ target }) => {
          setQuery(target.value);
          setOpen(true);
        }}
        onFocus={() => query.trim() && setOpen(true)}
        clearLabel="Clear documentation search"
        onClear={() => {
          setQuery('');
          setOpen(false);
        }}
      />
      {isOpen && found.length > 0 && (
        <div
          id={listId}
          role="listbox"
          aria-label="Documentation search results"
          className={`${panel} max-h-64 overflow-y-auto p-1`}
        >
          {found.map(({ id, title, part }) => (
            <button
              key={id}
              type="button"
              role="option"
              aria-selected={false}
              className="block w-full rounded-sm px-2 py-1 text-left hover:bg-hover focus:bg-hover"
              onClick={() => {
                onSelectPage(id);
                // With the old text left in place, the next focus would open the old matches
                // again.
                setQuery('');
                setOpen(false);
              }}
            >
              <span className="block truncate">{title}</span>
              <span className="block truncate text-muted text-xs">{part}</span>
            </button>
          ))}
        </div>
      )}
      {isOpen && query.trim() && found.length === 0 && (
        <div id={listId} role="status" className={`${panel} px-3 py-2 text-muted`}>
          No results found
        </div>
      )}
    </div>
  );
}
