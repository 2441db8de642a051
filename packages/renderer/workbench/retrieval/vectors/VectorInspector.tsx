import type { IndexAddress, StoredVector } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { ReadFailure } from '../../../bucket-settings/index.ts';
import { explainFailure } from '../../../failures/index.ts';
import { Button, InlineNotice, ItemName, PageState, SearchField } from '../../../ui/index.ts';
import { metadataLine } from './Metadata.tsx';
import type { PreviewSource } from './SourcePreview.tsx';
import { useVectors } from './useVectors.ts';
import { VectorDetails } from './VectorDetails.tsx';

interface Props {
  index: IndexAddress;
  onPreview: PreviewSource;
}

/** The vectors of an index, and all about one of them. */
export function VectorInspector(props: Props) {
  const reading = useVectors(props.index);
  if (reading.isPending) return <PageState variant="loading" title="Loading vectors" />;
  if (reading.isLoadingError)
    return <ReadFailure what="the vectors" permission="s3vectors:ListVectors" reading={reading} />;
  if (reading.data.length === 0) return <PageState variant="empty" title="This index has no vectors" />;
  return <Vectors vectors={reading.data} paging={reading} {...props} />;
}

interface VectorsProps extends Props {
  vectors: readonly StoredVector[];
  paging: ReturnType<typeof useVectors>;
}

function Vectors({ vectors, paging, index, onPreview }: VectorsProps) {
  const [shown, show] = useState(vectors[0]!.key);
  const [wanted, setWanted] = useState('');
  return (
    <div className="grid @2xl:grid-cols-2 gap-4">
      <div className="flex min-w-0 flex-col gap-2">
        <form
          onSubmit={(event) => {
            event.preventDefault();
            if (wanted) show(wanted);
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
                onClick={() => show(key)}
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
      <VectorDetails key={shown} index={index} vectorKey={shown} onPreview={onPreview} />
    </div>
  );
}
