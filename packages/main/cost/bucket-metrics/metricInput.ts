/*
 * Checks a metric query and fills its gaps, giving the input for one GetMetricStatistics call.
 * Whether the metric has an entry in the storage table decides the default period, the accepted
 * statistics and the second dimension. The checks run in order and the first that fails throws, so
 * a query with several mistakes reports only one.
 */
import type { GetMetricStatisticsCommandInput } from '@aws-sdk/client-cloudwatch';
import {
  type MetricQuery,
  type MetricStatistic,
  requestMetrics,
  type StorageMetric,
} from '@corvane/bridge/cost/bucketMetrics.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { ALL_STORAGE_TYPES } from '../storagePrices.ts';

/** In seconds. */
const [hour, day] = [3600, 86_400];
const mostDatapoints = 1440;

/** By metric, what CloudWatch counts separately; the first is the usual one. */
const storageTypes: Record<StorageMetric, readonly string[]> = {
  BucketSizeBytes: ALL_STORAGE_TYPES,
  NumberOfObjects: ['AllStorageTypes'],
};

/**
 * The type is written out because TypeScript demands an explicit annotation on a function that
 * asserts; it is what narrows the accepted statistics and the filter id after a check.
 */
const requireValid: (holds: unknown, otherwise: string) => asserts holds = (holds, otherwise) =>
  requireInput(holds, otherwise, 'ValidationError');

/** Makes of what the window asks a question that CloudWatch can answer, or says what is wrong with it. */
export function toMetricInput(query: MetricQuery): GetMetricStatisticsCommandInput {
  const [StartTime, EndTime] = [new Date(query.startTime), new Date(query.endTime)];
  // An unreadable date has the time NaN, which is falsy. This must come first, since comparing
  // with NaN is false and would blame the order of the dates.
  requireValid(StartTime.getTime() && EndTime.getTime(), 'Invalid startTime or endTime value');
  requireValid(StartTime < EndTime, 'startTime must be before endTime');

  const { metricName, period: Period = isStorageMetric(metricName) ? day : hour } = query;
  // Own keys only: a plain lookup of toString would find an inherited function and take it for a
  // list of statistics.
  const accepted: readonly MetricStatistic[] | undefined = isStorageMetric(metricName)
    ? ['Average']
    : Object.hasOwn(requestMetrics, metricName)
      ? requestMetrics[metricName]
      : undefined;
  requireValid(accepted, `Unsupported S3 CloudWatch metric: ${metricName || 'missing'}`);
  // A missing or an empty list both fall back to the first accepted statistic, so that one stands
  // for the usual choice.
  const Statistics = query.statistics?.length ? [...query.statistics] : accepted.slice(0, 1);
  const refused = Statistics.find((statistic) => !accepted.includes(statistic));
  requireValid(
    !refused,
    `${metricName} does not support the ${refused} statistic (valid: ${accepted.join(', ')})`,
  );
  const dimension = dimensionOf(query);
  requireValid(Period >= 60 && Period % 60 === 0, 'Period must be a whole number of minutes');
  // Fourteen days by the hour are 1,209,600 / 3600 = 336 datapoints. The period is checked before
  // this, so there is no division by zero.
  requireValid(
    (EndTime.getTime() - StartTime.getTime()) / 1000 / Period <= mostDatapoints,
    'CloudWatch returns at most 1,440 datapoints per request; choose a longer period or a shorter range',
  );
  return {
    Namespace: 'AWS/S3',
    MetricName: metricName,
    Dimensions: [{ Name: 'BucketName', Value: query.bucketName }, dimension],
    Period,
    StartTime,
    EndTime,
    Statistics,
  };
}

export function isStorageMetric(metricName: string): metricName is StorageMetric {
  return Object.hasOwn(storageTypes, metricName);
}

function dimensionOf({ metricName, storageType, filterId }: MetricQuery) {
  if (!isStorageMetric(metricName)) {
    const reason = 'Choose a request metrics configuration (FilterId) to chart request metrics';
    requireValid(isFilled(filterId), reason);
    return { Name: 'FilterId', Value: filterId };
  }
  const types = storageTypes[metricName];
  // An empty storage type counts as left out. The assertion holds because NumberOfObjects lists a
  // type and BucketSizeBytes needs at least one in its list.
  const type = storageType || types[0]!;
  requireValid(types.includes(type), `${metricName} is not published for storage type ${type}`);
  return { Name: 'StorageType', Value: type };
}
