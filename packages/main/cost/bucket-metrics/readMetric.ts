/*
 * Sends one prepared statistics request and turns the datapoints into a plain series with ISO
 * timestamps. An empty result is no error: it carries a hint on why there may be nothing yet,
 * chosen by the kind of metric.
 */
import {
  type CloudWatchClient,
  GetMetricStatisticsCommand,
  type GetMetricStatisticsCommandInput,
} from '@aws-sdk/client-cloudwatch';
import type { MetricSeries } from '@corvane/bridge/cost/bucketMetrics.ts';
import { isStorageMetric } from './metricInput.ts';

/** Reads what CloudWatch has counted, the oldest first. */
export async function readMetric(
  client: CloudWatchClient,
  input: GetMetricStatisticsCommandInput,
): Promise<MetricSeries> {
  const { Datapoints = [] } = await client.send(new GetMetricStatisticsCommand(input));
  // CloudWatch promises no order for datapoints, so they are sorted here by time. Statistics that
  // were not asked for stay undefined.
  const datapoints = Datapoints.map((point) => ({
    timestamp: point.Timestamp?.toISOString() ?? '',
    average: point.Average,
    sum: point.Sum,
    minimum: point.Minimum,
    maximum: point.Maximum,
    sampleCount: point.SampleCount,
    unit: point.Unit,
  })).sort((one, other) => Date.parse(one.timestamp) - Date.parse(other.timestamp));
  if (datapoints.length) return { datapoints };
  const hint = isStorageMetric(input.MetricName ?? '')
    ? 'S3 metrics are reported daily and may take up to 48 hours to appear for new buckets.'
    : 'Request metrics only cover requests made after this metrics configuration was created, and new data can take several minutes to appear.';
  return { datapoints, hint };
}
