/*
 * Lists a Region's table buckets through `useRead`, keyed by Region; `enabled` is true unless the
 * caller says otherwise.
 */
import { listAllTableBuckets } from '../cost/index.ts';
import { useRead } from '../requests/index.ts';

/** The table buckets of a Region. */
export function useTableBuckets(region: string, { enabled = true } = {}) {
  return useRead({
    key: ['tableBuckets', region],
    request: () => listAllTableBuckets(api.zavuTablesListBuckets, region),
    enabled,
  });
}
