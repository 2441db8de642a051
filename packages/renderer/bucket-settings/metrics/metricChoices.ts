/*
 * Holds the choices and labels of the metric cards and turns datapoints into text. The catalogue
 * ties each request metric to a unit, a statistic names the field to read from a datapoint, and
 * the two together decide how a number is written. A card first takes its values with valuesOf,
 * then formats the one it shows.
 */
import type { MetricDatapoint, MetricStatistic, RequestMetric } from '@corvane/bridge/cost/bucketMetrics.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';

export type MetricUnit = 'count' | 'bytes' | 'milliseconds';

/** What the window shows of the requests to a bucket. */
export const requestMetricCatalogue = {
  AllRequests: { label: 'All requests', unit: 'count' },
  GetRequests: { label: 'GET requests', unit: 'count' },
  PutRequests: { label: 'PUT requests', unit: 'count' },
  DeleteRequests: { label: 'DELETE requests', unit: 'count' },
  HeadRequests: { label: 'HEAD requests', unit: 'count' },
  ListRequests: { label: 'LIST requests', unit: 'count' },
  BytesDownloaded: { label: 'Bytes downloaded', unit: 'bytes' },
  BytesUploaded: { label: 'Bytes uploaded', unit: 'bytes' },
  '4xxErrors': { label: '4xx errors', unit: 'count' },
  '5xxErrors': { label: '5xx errors', unit: 'count' },
  FirstByteLatency: { label: 'First-byte latency', unit: 'milliseconds' },
  TotalRequestLatency: { label: 'Total request latency', unit: 'milliseconds' },
} satisfies Partial<Record<RequestMetric, { label: string; unit: MetricUnit }>>;
/**
 * Follows from the catalogue's keys, so a metric added there can be chosen without a second list.
 * This works because "satisfies" checks the entries without widening the keys.
 */
export type ShownRequestMetric = keyof typeof requestMetricCatalogue;

export const metricStatisticLabels: Record<MetricStatistic, string> = {
  Sum: 'Sum',
  Average: 'Average',
  Maximum: 'Maximum',
  Minimum: 'Minimum',
  SampleCount: 'Sample count',
};

/**
 * The keys are sent as the storage type of a query, the texts are what the user reads. Changing a
 * key changes the request.
 */
export const storageTypeOptions = {
  StandardStorage: 'S3 Standard',
  IntelligentTieringFAStorage: 'Intelligent-Tiering · Frequent Access',
  IntelligentTieringIAStorage: 'Intelligent-Tiering · Infrequent Access',
  IntelligentTieringAIAStorage: 'Intelligent-Tiering · Archive Instant Access',
  IntelligentTieringAAStorage: 'Intelligent-Tiering · Archive Access',
  IntelligentTieringDAAStorage: 'Intelligent-Tiering · Deep Archive Access',
  StandardIAStorage: 'Standard-IA',
  OneZoneIAStorage: 'One Zone-IA',
  ReducedRedundancyStorage: 'Reduced Redundancy',
  GlacierInstantRetrievalStorage: 'Glacier Instant Retrieval',
  GlacierStorage: 'Glacier Flexible Retrieval',
  DeepArchiveStorage: 'Glacier Deep Archive',
};

/**
 * The record must be complete: a statistic without a field here does not compile.
 */
const fields = {
  Sum: 'sum',
  Average: 'average',
  Maximum: 'maximum',
  Minimum: 'minimum',
  SampleCount: 'sampleCount',
} as const satisfies Record<MetricStatistic, keyof MetricDatapoint>;

/** What a series tells by one statistic, the oldest first. */
export function valuesOf(datapoints: readonly MetricDatapoint[], statistic: MetricStatistic): number[] {
  // A point that lacks the statistic is dropped, but a real 0 stays, as ?? passes over null and
  // undefined alone. Averages of 5, nothing and 0 give [5, 0]. The order is that of the
  // datapoints; nothing is sorted here.
  return datapoints.flatMap((point) => point[fields[statistic]] ?? []);
}

export function formatMetricValue(value: number, unit: MetricUnit, statistic: MetricStatistic): string {
  // Comes before the units, because a number of samples is a plain count even for a metric in
  // bytes: 1234.6 reads as 1,235, not as a size.
  if (statistic === 'SampleCount') return formatCount(Math.round(value));
  if (unit === 'bytes') return formatObjectSize(value);
  // A count that is summed is whole, but its average may be a small fraction, so four digits are
  // kept: 0.123456 becomes 0.1235, where none would leave 0.
  const maximumFractionDigits = unit === 'milliseconds' ? 1 : statistic === 'Sum' ? 0 : 4;
  const text = value.toLocaleString(undefined, { maximumFractionDigits });
  return unit === 'milliseconds' ? `${text} ms` : text;
}
