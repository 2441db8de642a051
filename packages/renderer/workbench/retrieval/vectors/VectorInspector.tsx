/*
 * Lists the vectors of an index page by page and shows one of them beside the list, with a form
 * for a new one above. A single piece of state, the key that is shown, ties the parts together: a
 * click, a lookup, a save and a deletion all go through it. Until the user chooses, the first
 * vector of the list is shown. The list and the details have separate readings, so a key can be
 * shown that is on no loaded page.
 */
import type { IndexAddress, StoredVector } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { AddButton, ReadFailure } from '../../../bucket-settings/index.ts';
import { explainFailure } from '../../../failures/index.ts';
import { dataOf } from '../../../requests/index.ts';
import { Button, InlineNotice, ItemName, PageState, SearchField, Section } from '../../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../useReadOnlyProfileGuard.ts';
import { metadataLine } from './Metadata.tsx';
import type { PreviewSource } from './SourcePreview.tsx';
import { useIndexStats } from './useIndexes.ts';
import { useVectors } from './useVectors.ts';
import { VectorDetails } from './VectorDetails.tsx';
import { VectorForm } from './VectorForm.tsx';

interface Props {
  index: IndexAddress;
  onPreview: PreviewSource;
}

/** The vectors of an index, and all about one of them. */
export function VectorInspector({ index, onPreview }: Props) {
  const reading = useVectors(index);
  // Undefined until the facts of the index are read, or if they cannot be. The button is then
  // disabled and the form stays away, because the length of the values could not be checked.
  const dimension = dataOf(useIndexStats(index))?.dimension;
  const isReadOnly = useReadOnlyProfileGuard();
  // Undefined means that nothing is chosen, which is also the state after a deletion.
  const [shown, show] = useState<string>();
  const [isAdding, setAdding] = useState(false);
  if (reading.isPending) return <PageState variant="loading" title="Loading vectors" />;
  // True only if the first load failed. When a later page fails, the vectors already loaded stay,
  // and the list shows the failure below them.
  if (reading.isLoadingError)
    return <ReadFailure what="the vectors" permission="s3vectors:ListVectors" reading={reading} />;
  // With the keys a and b loaded and nothing chosen, this is a. A chosen key wins even if the list
  // lacks it, and only an empty list without a choice gives undefined.
  const vectorKey = shown ?? reading.data[0]?.key;
  // VectorDetails has the vector's key as its React key, so it is mounted anew for each vector.
  // Without that, an open change form would stay open with the draft of the one before.
  return (
    <Section
      title="Vectors"
      actions={
        <AddButton
          isOpen={isAdding}
          disabled={isReadOnly || dimension === undefined}
          onClick={() => setAdding(!isAdding)}
        >
          New vector
        </AddButton>
      }
    >
      <div className="grid grid-cols-1 gap-4">
        {isAdding && dimension !== undefined && (
          <VectorForm
            index={index}
            dimension={dimension}
            onSaved={(key) => {
              // Shows what was just saved, although the list may not have it yet.
              show(key);
              setAdding(false);
            }}
            onCancel={() => setAdding(false)}
          />
        )}
        {vectorKey === undefined ? (
          !isAdding && <PageState variant="empty" title="This index has no vectors" />
        ) : (
          <div className="grid @2xl:grid-cols-2 gap-4">
            <VectorList vectors={reading.data} paging={reading} shown={vectorKey} onShow={show} />
            <VectorDetails
              key={vectorKey}
              index={index}
              vectorKey={vectorKey}
              onPreview={onPreview}
              onDeleted={() => show(undefined)}
            />
          </div>
        )}
      </div>
    </Section>
  );
}

interface ListProps {
  vectors: readonly StoredVector[];
  /**
   * The reading that the vectors come from, handed over for its paging state and for fetching the
   * next page.
   */
  paging: ReturnType<typeof useVectors>;
  shown: string;
  onShow: (key: string) => void;
}

/**
 * The lookup does not filter the list. It hands the typed text to onShow just as a click hands
 * over a key, so it also reaches vectors on pages that are not loaded.
 */
function VectorList({ vectors, paging, shown, onShow }: ListProps) {
  const [wanted, setWanted] = useState('');
  // In the rows below, aria-current is left out when it does not apply. The style for the selected
  // row matches the presence of the attribute, so the value "false" would highlight every row.
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <form
        onSubmit={(event) => {
          // Without this, Enter would submit the form the browser's way and load the page again.
          // An empty field is ignored, so it cannot replace the current choice with an empty key.
          event.preventDefault();
          if (wanted) onShow(wanted);
        }}
      >
        <SearchField
          label="Look up a key"
          placeholder="Look up a whole key, then press Enter"
          value={wanted}
          onChange={({ target }) => setWanted(target.value)}
          onClear={() => setWanted('')}
        />
      </form>
      <ul
        aria-label="Vectors"
        className="max-h-96 overflow-y-auto rounded-lg border border-line bg-surface p-1"
      >
        {vectors.map(({ key, metadata }) => (
          <li key={key}>
            <button
              type="button"
              aria-current={key === shown || undefined}
              onClick={() => onShow(key)}
              className="grid w-full rounded-md px-2 py-1 text-left hover:bg-hover aria-[current]:bg-selected"
            >
              <ItemName name={key} />
              <span className="truncate text-muted text-xs">{metadataLine(metadata)}</span>
            </button>
          </li>
        ))}
      </ul>
      {paging.isFetchNextPageError && (
        <InlineNotice variant="danger" title="More vectors could not be loaded">
          {explainFailure(paging.error)}
        </InlineNotice>
      )}
      {paging.hasNextPage && (
        <Button
          variant="outline"
          size="sm"
          className="w-fit"
          loading={paging.isFetchingNextPage}
          onClick={() => paging.fetchNextPage()}
        >
          Load more vectors
        </Button>
      )}
    </div>
  );
}
