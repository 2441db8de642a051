/*
 * Holds the open search: the query, the highlighted row and the lines below the field. Typing
 * feeds `useKeySearch`, whose results are grouped by bucket into `lines`, and only the slice in
 * view is drawn. Features and objects share one row numbering, features first, while a bucket's
 * heading takes up a line but has no row number. The arrow keys move the highlight from within the
 * field, and Enter acts on it.
 */
import type { FoundObject } from '@corvane/bridge/objects/bucketSearch.ts';
import { type KeyboardEvent, useId, useMemo, useRef, useState } from 'react';
import { Button, SearchField, useVirtualRows } from '../../ui/index.ts';
import { type CatalogEntry, featureCatalog, scoreCatalogEntry } from '../../window/index.ts';
import { FoundBucket, FoundRow } from './FoundRow.tsx';
import { MatchingFeatures } from './MatchingFeatures.tsx';
import { SearchOutcome } from './SearchOutcome.tsx';
import { useKeySearch } from './useKeySearch.ts';

interface Props {
  onNavigate: (bucket: string, key: string) => void;
  /**
   * Without it no features are offered, whatever the query.
   */
  onOpenFeature?: ((entry: CatalogEntry) => void) | undefined;
  onClose: () => void;
}

/** A line under the features: a bucket's heading, or one of its objects with its number among all of them. */
type Line = { bucket: string; count: number } | { object: FoundObject; row: number };

/**
 * One shared array, so that `useMemo` sees the same `found` on each render without results and
 * keeps its `lines`.
 */
const noObjects: FoundObject[] = [];

/** The search while it is open: its field, and what was found below it. */
export function SearchPanel({ onNavigate, onOpenFeature, onClose }: Props) {
  const id = useId();
  const field = useRef<HTMLInputElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const [query, setQuery] = useState('');
  // A row number, or -1 when no row is highlighted.
  const [highlight, setHighlight] = useState(-1);
  const [search, searchNow] = useKeySearch(query);
  // The search that the highlight belongs to. Setting state during the render makes React start
  // over before it paints, so the old highlight is never seen on new rows.
  const [highlightedIn, setHighlightedIn] = useState(search);
  if (search !== highlightedIn) {
    // Another search brings other rows.
    setHighlightedIn(search);
    setHighlight(-1);
  }

  const features =
    onOpenFeature && query.trim() ? featureCatalog.filter((entry) => matches(entry, query)) : [];
  const found = search.state === 'done' ? search.results : noObjects;
  const lines = useMemo(() => linesOf(found), [found]);
  const rows = useVirtualRows({
    count: lines.length,
    estimatedRowHeight: 32,
    enabled: true,
    scrollRef: panel,
    listRef: list,
  });
  const rowId = (row: number) => `${id}-${row}`;
  // Turns a row number into an index in `lines`. With 1 feature and lines of heading, object 0,
  // object 1, heading, object 2, row 3 is object 2 and gives index 4. Feature rows and -1 have no
  // line and give -1.
  const lineOf = (row: number) =>
    lines.findIndex((line) => 'row' in line && line.row === row - features.length);
  // A row without a line is a feature or no row at all, and both belong at the top of the panel.
  const moveTo = (row: number) => {
    setHighlight(row);
    const line = lineOf(row);
    if (line >= 0) rows.scrollToIndex(line);
    else panel.current!.scrollTop = 0;
  };

  const type = (text: string) => {
    setQuery(text);
    moveTo(-1);
  };
  const openFeature = (entry: CatalogEntry) => {
    onOpenFeature?.(entry);
    onClose();
  };
  const openObject = ({ bucketName, key }: FoundObject) => {
    onNavigate(bucketName, key);
    onClose();
  };
  // With no highlight, `Math.max` picks the first feature. A highlighted object has a number past
  // the end of `features`, so the lookup falls through to its line. With neither, Enter starts the
  // search without the usual wait, unless one is running or has ended.
  const enter = () => {
    const feature = features[Math.max(0, highlight)];
    const line = lines[lineOf(highlight)];
    if (feature) openFeature(feature);
    else if (line && 'object' in line) openObject(line.object);
    else if (search.state === 'none') searchNow();
  };
  const press = (event: KeyboardEvent) => {
    // While an input method composes text, Enter and the arrows choose among its suggestions.
    if (event.nativeEvent.isComposing) return;
    // This is -1 when there are no rows, which keeps ArrowDown at -1.
    const last = features.length + found.length - 1;
    if (event.key === 'Enter') enter();
    else if (event.key === 'ArrowDown') moveTo(Math.min(highlight + 1, last));
    else if (event.key === 'ArrowUp') moveTo(Math.max(highlight - 1, -1));
    else return;
    // Reached only by the three handled keys; it stops the arrows from moving the caret as well.
    event.preventDefault();
  };

  return (
    <>
      <SearchField
        ref={field}
        label="Search across buckets"
        placeholder="Search across all buckets..."
        autoFocus
        aria-controls={`${id}-panel`}
        aria-activedescendant={highlight < 0 ? undefined : rowId(highlight)}
        value={query}
        loading={search.state === 'searching'}
        onChange={(event) => type(event.target.value)}
        onClear={() => type('')}
        onKeyDown={press}
        className="w-72"
      />
      <Button variant="ghost" size="sm" onClick={onClose}>
        Close
      </Button>
      <div
        ref={panel}
        id={`${id}-panel`}
        // A press on its texts must not take the focus out of the search, where Escape closes it.
        tabIndex={-1}
        data-slot="search-panel"
        className="absolute top-full right-0 z-40 mt-1.5 max-h-[400px] w-[500px] max-w-[calc(100vw-1rem)] origin-top animate-pop-in overflow-y-auto rounded-lg border border-line bg-floating p-1 shadow-menu"
      >
        {features.length > 0 && (
          <MatchingFeatures features={features} highlight={highlight} rowId={rowId} onOpen={openFeature} />
        )}
        <SearchOutcome
          search={search}
          hasQuery={query !== ''}
          hasFeatures={features.length > 0}
          onRetry={() => {
            // The button goes with the failure.
            field.current?.focus();
            searchNow();
          }}
        />
        <div ref={list} style={{ paddingTop: rows.paddingTop, paddingBottom: rows.paddingBottom }}>
          {lines
            .slice(rows.start, rows.end)
            .map((line) =>
              'bucket' in line ? (
                <FoundBucket key={line.bucket} name={line.bucket} count={line.count} />
              ) : (
                <FoundRow
                  key={`${line.object.bucketName}/${line.object.key}`}
                  id={rowId(features.length + line.row)}
                  object={line.object}
                  isHighlighted={features.length + line.row === highlight}
                  onOpen={() => openObject(line.object)}
                />
              ),
            )}
        </div>
      </div>
    </>
  );
}

function matches(entry: CatalogEntry, query: string): boolean {
  // Enter runs the first match, so it takes more than a few letters in the same order, as "report" has with most titles.
  return entry.searchBar === true && scoreCatalogEntry(entry, query) > 1;
}

/**
 * Numbers the objects in the order they are displayed, not the order they were found. From
 * photos/a, logs/b, photos/c come the photos heading, a as 0, c as 1, the logs heading and b as 2.
 */
function linesOf(found: FoundObject[]): Line[] {
  let row = 0;
  return [...Map.groupBy(found, ({ bucketName }) => bucketName)].flatMap(([bucket, objects]) => [
    { bucket, count: objects.length },
    ...objects.map((object) => ({ object, row: row++ })),
  ]);
}
