import { formatUsdEstimate } from '../../cost/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { listRequestCostUsd } from '../footer/loadAll.ts';

/** A search that lists the bucket stops after so many requests. */
const MAX_SEARCH_LIST_REQUESTS = 500;

/** Says where a search looks and what that costs: at most, or after a search what it took. */
export function searchSourceLabel({
  region,
  requests,
}: {
  region: string;
  requests: number | undefined;
}): string {
  const count = requests ?? MAX_SEARCH_LIST_REQUESTS;
  const price = formatUsdEstimate(listRequestCostUsd(region, count));
  const mark = price.startsWith('$') ? (requests === undefined ? '≤' : '~') : '';
  const limit = requests === undefined ? 'up to ' : '';
  return `via ListObjectsV2 · ${limit}${pluralizeCount(count, 'request')} (${mark}${price})`;
}
