import type { LocalIndexStatus } from '@corvane/bridge/local-index/inventory.ts';
import { formatUsdEstimate } from '../../cost/index.ts';
import { formatAge } from '../../text/formatAge.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { listRequestCostUsd } from '../footer/loadAll.ts';
import type { SearchRoute } from './chooseSearchSource.ts';

/** A search that lists the bucket stops after so many requests. */
const MAX_SEARCH_LIST_REQUESTS = 500;

interface Search extends Pick<SearchRoute, 'source'> {
  localIndex: LocalIndexStatus | undefined;
  region: string;
  /** What the last search of the bucket itself took. */
  requests: number | undefined;
}

/** Says where a search looks, how old that is, and what it costs: at most, or after a search what it took. */
export function searchSourceLabel({ source, localIndex, region, requests }: Search): string {
  if (source === 's3-metadata') return 'via S3 Metadata table (Athena) · 0 LIST requests';
  if (source === 'local-index') {
    const what = localIndex?.updatedAtBasis === 'report' ? 'inventory from' : 'updated';
    const stale = localIndex?.fresh ? '' : ' · stale';
    return `via Local Index (${what} ${indexAge(localIndex)})${stale} · 0 LIST requests`;
  }
  const count = requests ?? mostRequests(localIndex?.objectCount);
  const price = formatUsdEstimate(listRequestCostUsd(region, count));
  const mark = price.startsWith('$') ? (requests === undefined ? '≤' : '~') : '';
  const limit = requests === undefined ? 'up to ' : '';
  return `via ListObjectsV2 · ${limit}${pluralizeCount(count, 'request')} (${mark}${price})`;
}

export function indexAge(localIndex: LocalIndexStatus | undefined): string {
  return localIndex?.updatedAt === undefined ? 'unknown age' : formatAge(localIndex.updatedAt);
}

/** Each request lists 1,000 objects. */
function mostRequests(objectCount: number | undefined): number {
  if (!objectCount) return MAX_SEARCH_LIST_REQUESTS;
  return Math.min(MAX_SEARCH_LIST_REQUESTS, Math.ceil(objectCount / 1000));
}
