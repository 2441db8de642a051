import type { IndexAddress, IndexStats } from '@corvane/bridge/workbench/vectors.ts';
import { dataOf } from '../../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../../text/formatNumbers.ts';
import { useIndexStats } from './useIndexes.ts';

/** How large an index is, and how it compares. Why that could not be read, the search says. */
export function IndexFacts({ index }: { index: IndexAddress }) {
  const stats = dataOf(useIndexStats(index));
  if (!stats) return null;
  const { dimension, distanceMetric } = stats;
  return (
    <p className="select-text text-muted">
      {[describeVectorCount(stats), `${formatCount(dimension)} dimensions`, `${distanceMetric} distance`]
        .filter(Boolean)
        .join(' · ')}
    </p>
  );
}

/** As in "5,000 or more vectors"; nothing where they may not be listed. */
export function describeVectorCount({ vectorCount, hasMoreVectors }: IndexStats): string | undefined {
  if (vectorCount === undefined) return undefined;
  return hasMoreVectors
    ? `${formatCount(vectorCount)} or more vectors`
    : pluralizeCount(vectorCount, 'vector');
}
