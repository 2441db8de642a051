import { formatUsdEstimate } from '../../cost/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { listRequestCostUsd } from '../footer/loadAll.ts';
import type { SearchRoute } from './chooseSearchSource.ts';

/** A search that lists the bucket stops after so many requests. */
const MAX_SEARCH_LIST_REQUESTS = 500;

interface Search extends Pick<SearchRoute, 'source'> {
  region: string;
  /** What the last search of the bucket itself took. */
  requests: number | undefined;
}

/** Says where a search looks and what that costs: at most, or after a search what it took. */
export function searchSourceLabel({ source, region, requests }: Search): string {
  if (source === 's3-metadata') return 'via S3 Metadata table (Athena) · 0 LIST requests';
  const count = requests ?? MAX_SEARCH_LIST_REQUESTS;
  const price = formatUsdEstimate(listRequestCostUsd(region, count));
  const mark = price.startsWith('$') ? (requests === undefined ? '≤' : '~') : '';
  const limit = requests === undefined ? 'up to ' : '';
  return `via ListObjectsV2 · ${limit}${pluralizeCount(count, 'request')} (${mark}${price})`;
}
