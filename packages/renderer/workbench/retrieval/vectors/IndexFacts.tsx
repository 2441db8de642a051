import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { dataOf } from '../../../requests/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { useIndexStats } from './useIndexes.ts';

/** How large an index is, and how it compares. Why that could not be read, the search says. */
export function IndexFacts({ index }: { index: IndexAddress }) {
  const stats = dataOf(useIndexStats(index));
  if (!stats) return null;
  const { dimension, distanceMetric, vectorCount, hasMoreVectors } = stats;
  const count =
    vectorCount !== undefined && `${formatCount(vectorCount)}${hasMoreVectors ? ' or more' : ''} vectors`;
  return (
    <p className="mt-3 select-text text-muted">
      {[count, `${formatCount(dimension)} dimensions`, `${distanceMetric} distance`]
        .filter(Boolean)
        .join(' · ')}
    </p>
  );
}
