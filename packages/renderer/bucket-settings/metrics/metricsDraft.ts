/*
 * Keeps what the user types for a new metrics configuration, says what is wrong with it and turns
 * it into the filter of the request. One flat draft has the fields of all three filter types, and
 * filterType decides which of them are checked and sent, so text left in the others does no harm.
 */
import type { MetricsFilterChoice } from '@corvane/bridge/cost/bucketMetrics.ts';

/** What the user fills in to have requests counted. */
export interface MetricsDraft {
  id: string;
  filterType: 'prefix' | 'tag' | 'accessPoint';
  prefix: string;
  tagKey: string;
  tagValue: string;
  accessPointArn: string;
}

export const emptyMetricsDraft: MetricsDraft = {
  id: '',
  filterType: 'prefix',
  prefix: '',
  tagKey: '',
  tagValue: '',
  accessPointArn: '',
};

/**
 * A name has 3 to 50 characters: one at either end that is no hyphen, and 1 to 48 between them.
 */
export const ACCESS_POINT_ARN_PATTERN =
  /^arn:aws[a-z-]*:s3:[a-z\d-]+:\d{12}:accesspoint\/[a-z\d][a-z\d-]{1,48}[a-z\d]$/;

/**
 * Faults are keyed by the field they belong to; an empty object means none was found.
 */
export function findMetricsFaults(draft: MetricsDraft): Partial<Record<keyof MetricsDraft, string>> {
  const { filterType, tagKey, accessPointArn } = draft;
  if (filterType === 'tag' && !tagKey.trim()) return { tagKey: 'Tag key is required' };
  if (filterType === 'accessPoint' && !ACCESS_POINT_ARN_PATTERN.test(accessPointArn.trim()))
    return {
      accessPointArn:
        'Enter an access point ARN such as arn:aws:s3:us-east-1:111122223333:accesspoint/my-access-point',
    };
  return {};
}

/** Nothing for all requests to the bucket. */
export function toMetricsFilter(draft: MetricsDraft): MetricsFilterChoice | undefined {
  const { filterType, prefix, tagKey: key, tagValue: value, accessPointArn } = draft;
  if (filterType === 'tag') return { tag: { key, value } };
  // Trimmed as in the check above, so that what is sent is what was matched.
  if (filterType === 'accessPoint') return { accessPointArn: accessPointArn.trim() };
  return prefix ? { prefix } : undefined;
}
