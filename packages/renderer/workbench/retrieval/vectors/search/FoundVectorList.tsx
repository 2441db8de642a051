/*
 * Renders the answer of a search as an ordered list, or an empty state when it brought no vectors.
 * Rows stay in the order in which the vectors arrive, since nothing here sorts them. A row leads
 * with the passage that passageOf takes from the metadata; without one, the key and the metadata
 * stand in for it.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import type { FoundVectors } from '@corvane/bridge/workbench/vectors.ts';
import { ExactName, PageState } from '../../../../ui/index.ts';
import { Metadata, passageOf } from '../Metadata.tsx';
import { type PreviewSource, SourcePreview } from '../SourcePreview.tsx';

/** What a search has found, the nearest first. */
export function FoundVectorList({
  vectors,
  distanceMetric,
  onPreview,
}: FoundVectors & { onPreview: PreviewSource }) {
  if (vectors.length === 0)
    return (
      <PageState
        variant="empty"
        title="No vector was found"
        description="The index is empty, or the filter fits none."
      />
    );
  return (
    <ol aria-label="Nearest vectors" className="rounded-lg border border-line bg-surface">
      {vectors.map(({ key, distance, metadata }) => {
        // Only undefined counts as having no passage, so an empty string would still hide the key
        // and the metadata. The distance is tested in the same way, because 0 is a real distance:
        // it shows as 0.000, and 0.123456 as 0.1235.
        const passage = passageOf(metadata);
        return (
          <li key={key} className="grid gap-2 px-3 py-2.5 not-last:border-line not-last:border-b">
            <div className="flex items-baseline justify-between gap-4">
              {passage === undefined ? (
                <ExactName name={key} className="wrap-anywhere min-w-0 font-medium" />
              ) : (
                <p className="wrap-anywhere max-h-40 min-w-0 select-text overflow-y-auto whitespace-pre-line">
                  {visibleText(passage)}
                </p>
              )}
              {distance !== undefined && (
                <span
                  className="shrink-0 text-muted text-xs tabular-nums"
                  title={`By ${distanceMetric} distance`}
                >
                  distance {distance.toPrecision(4)}
                </span>
              )}
            </div>
            {passage === undefined && <Metadata metadata={metadata} className="max-h-32" />}
            <SourcePreview metadata={metadata} onPreview={onPreview} />
          </li>
        );
      })}
    </ol>
  );
}
