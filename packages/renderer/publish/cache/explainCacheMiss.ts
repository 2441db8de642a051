/*
 * Turns one log row into sentences on why the edge did not simply answer from its cache. Several
 * reasons can hold at once and keep the order of the table; a general sentence is given only if
 * none holds, so the list is never empty.
 */
import type { DeliveryLogRow } from '@corvane/bridge/publish/edge.ts';
import type { Counted } from './cacheRules.ts';

/**
 * The logs write '-' for a field without a value.
 */
const isSent = (value: string | undefined) => !!value && value !== '-';

/**
 * Why CloudFront asked the bucket for what it had served before. `counted` says what its cache tells requests apart by; where that is
 * not known, all may count.
 */
export function explainCacheMiss(row: DeliveryLogRow | undefined, counted?: Partial<Counted>): string[] {
  if (!row) return ['Choose a recent CloudFront log row to use request evidence'];
  const result = row['x-edge-detailed-result-type'] || row['x-edge-result-type'] || '';
  // Each missing field counts as true by itself: `{ query: false }` rules out the query string but
  // still lets cookies be a reason.
  const { query = true, cookies = true } = counted ?? {};
  const reasons: [boolean, string][] = [
    [/RefreshHit/i.test(result), 'CloudFront revalidated a stale object with the origin'],
    [
      /LimitExceeded|CapacityExceeded/i.test(result),
      'CloudFront reported an edge capacity or quota condition',
    ],
    [
      /Error|Denied|Invalid|Aborted/i.test(result),
      `Edge result was ${result}; inspect origin status and permissions`,
    ],
    [query && isSent(row['cs-uri-query']), 'This request carried a query string that may vary the cache key'],
    [cookies && isSent(row['cs(Cookie)']), 'This request carried cookies that may vary the cache key'],
  ];
  const found = reasons.flatMap(([holds, reason]) => (holds ? [reason] : []));
  if (found.length) return found;
  // So a plain 'Miss' is confirmed as one, while a 'Hit' is reported as no explicit miss.
  return /Miss/i.test(result)
    ? ['The log confirms a cache miss; likely a cold edge location, expiry, or recent invalidation']
    : [`The selected request result was ${result || 'not recorded'}, not an explicit miss`];
}
