/*
 * Sends the typed text to whichever source answers for the bucket and shows the hits as a list
 * that is steered from the field. The text and the route go into `useTypedSearch`, and what it has
 * found is listed only after a check that it still fits both. The highlight is kept as a hit and
 * not as a position; its place in the list is worked out anew at each render. Keys are handled in
 * the field, which names the highlighted option by its id.
 */
import type { KeySearchHit } from '@corvane/bridge/objects/browsing.ts';
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { KeyHint, SearchField } from '../../ui/index.ts';
import { useTypedSearch } from '../../window/index.ts';
import { KeySearchResultOption } from './KeySearchResultOption.tsx';
import { SearchSourceLine } from './SearchSourceLine.tsx';
import { type KeySearchOutcome, MAX_KEY_RESULTS } from './searchLive.ts';
import { useKeySearchSource } from './useKeySearchSource.ts';

interface Props {
  bucketName: string;
  onChoose: (key: string, isFolder: boolean) => void;
}

/** The search through the whole bucket while it is open: its field, what it costs, and what it found. */
export function KeySearchPanel({ bucketName, onChoose }: Props) {
  const id = useId();
  const [text, setText] = useState('');
  const [highlighted, setHighlighted] = useState<KeySearchHit>();
  const field = useRef<HTMLInputElement>(null);
  const source = useKeySearchSource(bucketName);
  const { route, isResolving } = source;
  const { found, isSearching, searchNow, drop } = useTypedSearch(text, source.search, {
    place: route.source,
    isHeld: isResolving || route.requiresSubmit,
  });
  const hasText = text.trim() !== '';
  // What is shown belongs to the text and to the source that are named above it.
  const isCurrent =
    found?.source === route.source &&
    !found.isDeclined &&
    (!route.requiresSubmit || found.pattern === text.trim());
  // With a source that searches during typing, hits for an earlier text are not hidden here, so
  // the list need not vanish at each letter. With one that needs Enter, hits for "film" go as soon
  // as the field says "films".
  const outcome = hasText && isCurrent ? found : undefined;
  // A declined search leaves no outcome, so the prompt to press Enter comes back after it.
  const waitsForEnter = hasText && route.requiresSubmit && !isSearching && !outcome;
  const results = outcome?.results ?? [];
  // Nothing is highlighted once other results have come.
  const highlight = highlighted ? results.indexOf(highlighted) : -1;

  // A running search is ended when the field is emptied, or at any change if the source needs
  // Enter, since its answer would be for a text that is no longer there. With the other sources,
  // typing on leaves the running search alone here.
  const type = (typed: string) => {
    if (isSearching && (route.requiresSubmit || !typed.trim())) {
      source.end();
      drop();
    }
    setText(typed);
    setHighlighted(undefined);
  };
  const choose = ({ key, isFolder }: KeySearchHit) => onChoose(key, isFolder);
  const press = (event: KeyboardEvent) => {
    // The Enter that confirms a word in an input method must not open a hit or start a search.
    if (event.nativeEvent.isComposing) return;
    // Without a highlight the place is -1, which gives undefined: Enter then searches instead of
    // opening, and ArrowDown goes to the first hit. On the last hit ArrowDown stays, and from the
    // first ArrowUp leads back to no highlight.
    const chosen = results[highlight];
    if (event.key === 'Enter' && chosen) choose(chosen);
    else if (event.key === 'Enter' && route.requiresSubmit && !isResolving) searchNow();
    else if (event.key === 'ArrowDown') setHighlighted(results[highlight + 1] ?? chosen);
    else if (event.key === 'ArrowUp') setHighlighted(results[highlight - 1]);
    else return;
    // Reached only by keys that did something here; it keeps the arrows from moving the cursor in
    // the text.
    event.preventDefault();
  };

  return (
    <>
      <div className="space-y-1.5 p-2">
        <SearchField
          ref={field}
          type="text"
          role="combobox"
          label="Search objects in bucket"
          placeholder="Search objects in this bucket..."
          clearLabel="Clear bucket search"
          autoComplete="off"
          spellCheck={false}
          aria-autocomplete="list"
          aria-expanded={results.length > 0}
          aria-controls={`${id}-results`}
          aria-activedescendant={highlight < 0 ? undefined : `${id}-${highlight}`}
          value={text}
          loading={hasText && (isSearching || isResolving)}
          onChange={(event) => type(event.target.value)}
          onClear={() => type('')}
          onKeyDown={press}
        />
        <SearchSourceLine
          source={source}
          requests={found?.source === 'live' ? found.listRequests : undefined}
          focusField={() => field.current!.focus()}
        />
      </div>
      {waitsForEnter && (
        <p className="px-3 pb-3 text-muted text-xs">
          Press ↵ to search the S3 Metadata table with Athena. You’ll review the query cost first.
        </p>
      )}
      {outcome && <Outcome outcome={outcome} isSearching={isSearching} />}
      {results.length > 0 && (
        <div
          id={`${id}-results`}
          role="listbox"
          aria-label="Bucket search results"
          className="min-h-0 flex-1 overflow-y-auto px-1 pb-1"
        >
          {results.map((result, index) => (
            <KeySearchResultOption
              key={result.key}
              id={`${id}-${index}`}
              result={result}
              isHighlighted={index === highlight}
              onHighlight={() => setHighlighted(result)}
              onChoose={() => choose(result)}
            />
          ))}
        </div>
      )}
      <p className="flex items-center gap-3 border-line border-t px-3 py-1.5 text-2xs text-muted">
        <Keys keys="↑↓">navigate</Keys>
        <Keys keys="↵">open</Keys>
        <Keys keys="esc">close</Keys>
      </p>
    </>
  );
}

const countLook = 'px-3 pt-2 pb-1 text-muted text-xs';

function Outcome({ outcome, isSearching }: { outcome: KeySearchOutcome; isSearching: boolean }) {
  // A missing total becomes 0, which below means that the source does not know it.
  const { results, truncated, totalMatched = 0, error } = outcome;
  // Only the count is held back during a search; the panel goes on listing the hits.
  if (isSearching) return null;
  // Must come before the check for no results: a failed search has an empty list too and would
  // read as "No results found".
  if (error)
    return (
      <p role="alert" className="wrap-anywhere select-text px-3 py-2 text-danger">
        {error}
      </p>
    );
  const limit = truncated && ' (scan limit reached)';
  if (results.length === 0)
    return (
      <div role="status" className="px-3 py-6 text-center">
        <p className="font-medium">No results found{limit}</p>
        <p className="text-muted text-xs">Try a different search term</p>
      </div>
    );
  // 50 hits of 300 read "50 of 300 matches", with a "+" after the total if counting stopped early.
  if (totalMatched > results.length)
    return (
      <p role="status" className={countLook}>
        {formatCount(results.length)} of {formatCount(totalMatched)}
        {truncated && '+'} matches
      </p>
    );
  // Whoever lists the bucket stops there.
  const first = totalMatched === 0 && results.length === MAX_KEY_RESULTS && 'First ';
  // With no known total, 50 hits read as the first 50, because the search ended at its limit; 12
  // hits are given as a plain count.
  return (
    <p role="status" className={countLook}>
      {first}
      {pluralizeCount(results.length, 'result')}
      {limit}
    </p>
  );
}

function Keys({ keys, children }: { keys: string; children: ReactNode }) {
  return (
    <span className="flex items-center gap-1">
      <KeyHint>{keys}</KeyHint>
      {children}
    </span>
  );
}
