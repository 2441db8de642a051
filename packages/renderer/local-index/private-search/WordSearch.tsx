/*
 * Takes words from the user and lists the indexed files that contain all of them. What is typed
 * and what is searched are kept apart, and only submitting the form copies the one to the other.
 * The list is mounted only while there is a query, so clearing the field removes it along with its
 * request. Above the list stands one sentence on the outcome, and a warning if some files could
 * not be searched.
 */
import type { PrivateSearchResult } from '@corvane/bridge/local-index/privateSearch.ts';
import { useState } from 'react';
import { SettingReading } from '../../bucket-settings/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Button, InlineNotice, KeyName, SearchField } from '../../ui/index.ts';
import { mostResults, useWordSearch } from './usePrivateIndex.ts';

interface Props {
  bucketName: string;
  onChoose: (found: PrivateSearchResult) => void;
}

/** The field for words, and the texts that have them all. */
export function WordSearch({ bucketName, onChoose }: Props) {
  const [text, setText] = useState('');
  // Half a word is in no text: it searches when the user is done with typing.
  const [query, setQuery] = useState('');
  // Resets both values. With the text alone, the results of the last query would stay below an
  // empty field.
  const clear = () => {
    setText('');
    setQuery('');
  };
  return (
    <section aria-label="Search" className="grid gap-3">
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // Spaces around the words make no new query: " heron pike " and "heron pike" are the
          // same search. Blank text does not get here by the Enter key, as the disabled submit
          // button blocks that too.
          setQuery(text.trim());
        }}
      >
        <SearchField
          autoFocus
          label="Words to look for"
          placeholder="Whole words, such as: invoice 2026"
          autoComplete="off"
          spellCheck={false}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onClear={clear}
        />
        <Button type="submit" disabled={!text.trim()}>
          Search
        </Button>
      </form>
      {query && <FoundTexts bucketName={bucketName} query={query} onChoose={onChoose} />}
    </section>
  );
}

function FoundTexts({ bucketName, query, onChoose }: Props & { query: string }) {
  const reading = useWordSearch(bucketName, query);
  // A reply may lack terms and unsearchable, and both then count as 0. The sentence on the outcome
  // is left out when nothing was found but some files are unsearchable, since the words might be
  // in just those.
  return (
    <SettingReading reading={reading} what="index" loadingText="Searching...">
      {({ results, terms = 0, unsearchable = 0 }) => (
        <>
          {unsearchable > 0 && (
            <InlineNotice variant="warning" title="Some files have to be indexed anew">
              {pluralizeCount(unsearchable, 'file')} of this bucket cannot be searched: the key for their
              words is gone, as this computer had no open keychain to keep it in.
            </InlineNotice>
          )}
          {(results.length > 0 || unsearchable === 0) && (
            <p role="status" className="text-muted">
              {describe(results.length, terms)}
            </p>
          )}
          <ul className="divide-y divide-line rounded-lg border border-line empty:hidden">
            {results.map((found) => (
              <li key={found.key} className="flex items-center gap-4 px-3 py-2">
                <button
                  type="button"
                  title="Show in its folder"
                  className="flex min-w-0 flex-1 rounded-sm text-left hover:underline"
                  onClick={() => onChoose(found)}
                >
                  <KeyName name={found.key} />
                </button>
                <span className="shrink-0 text-muted text-xs tabular-nums">
                  {formatObjectSize(found.size)} · indexed {formatDateTime(found.indexedAt)}
                </span>
              </li>
            ))}
          </ul>
        </>
      )}
    </SettingReading>
  );
}

function describe(count: number, terms: number): string {
  // Comes before the check for 0 files, because a query without a usable word finds nothing either
  // and needs another explanation.
  if (terms === 0) return 'A word has at least two letters or digits.';
  if (count === 0) return `No indexed file has ${terms === 1 ? 'this word' : 'all of these words'}.`;
  // The request is limited to the same number, so a full list of 100 may have been cut off and no
  // total is claimed. A list of 99 is told as "99 files".
  if (count === mostResults) return `The ${count} files that were indexed last`;
  return pluralizeCount(count, 'file');
}
