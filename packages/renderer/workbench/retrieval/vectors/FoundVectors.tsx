/*
 * Shows the result of a vector search as an ordered list, with the key, distance, metadata and a
 * way to the source object for each hit. The order is taken over from the given array; nothing is
 * sorted here.
 */
import { ExactName, PageState } from '../../../ui/index.ts';
import { Metadata } from './Metadata.tsx';
import { type PreviewSource, SourcePreview } from './SourcePreview.tsx';
import type { Found } from './useVectorQuery.ts';

/** What a search has found, the nearest first. */
export function FoundVectors({ vectors, distanceMetric, onPreview }: Found & { onPreview: PreviewSource }) {
  // An empty result is a valid answer, so it gets its own message instead of a bare list.
  if (vectors.length === 0)
    return (
      <PageState
        variant="empty"
        title="No vector was found"
        description="The index is empty, or the filter fits none."
      />
    );
  // The check against undefined keeps a distance of 0 visible, as "0.000". Four significant digits
  // are shown, so 0.123456 reads as 0.1235.
  return (
    <ol aria-label="Nearest vectors" className="rounded-lg border border-line bg-surface">
      {vectors.map(({ key, distance, metadata }) => (
        <li key={key} className="grid gap-2 px-3 py-2.5 not-last:border-line not-last:border-b">
          <div className="flex items-baseline justify-between gap-4">
            <ExactName name={key} className="wrap-anywhere min-w-0 font-medium" />
            {distance !== undefined && (
              <span
                className="shrink-0 text-muted text-xs tabular-nums"
                title={`By ${distanceMetric} distance`}
              >
                distance {distance.toPrecision(4)}
              </span>
            )}
          </div>
          <Metadata metadata={metadata} className="max-h-32" />
          <SourcePreview metadata={metadata} onPreview={onPreview} />
        </li>
      ))}
    </ol>
  );
}
