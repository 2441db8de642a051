/*
 * Ties the metrics calls of the bridge to the renderer's hooks for reading and changing. Figures
 * and configurations are cached under separate keys, both with the bucket's name in second place.
 * Adding and deleting name the key of the configurations as what they touch.
 */
import type { MetricQuery, MetricsFilterChoice } from '@corvane/bridge/cost/bucketMetrics.ts';
import { useChange, useRead } from '../../requests/index.ts';

interface Configuration {
  bucketName: string;
  id: string;
}

/**
 * Must stay equal to the key in useMetricsConfigurations, or a change would not reach the list on
 * screen.
 */
const touches = ({ bucketName }: Configuration) => [['bucketMetricsConfigurations', bucketName]];

/** What CloudWatch has counted for a bucket. */
export function useBucketCloudWatchMetric(query: MetricQuery, enabled = true) {
  // The whole query is part of the key, so each span, metric, statistic and filter has its own
  // answer, which counts as fresh for five minutes.
  return useRead({
    key: ['bucketCloudWatchMetrics', query.bucketName, query],
    request: () => api.getBucketCloudWatchMetrics(query),
    reason: "Couldn't load this metric.",
    isGlobal: true,
    staleTime: 5 * 60_000,
    enabled,
  });
}

/** Which of a bucket's requests are counted. */
export function useMetricsConfigurations(bucketName: string) {
  return useRead({
    key: ['bucketMetricsConfigurations', bucketName],
    request: () => api.listBucketMetricsConfigurations({ bucketName }),
    select: ({ configurations }) => configurations,
    isGlobal: true,
  });
}

/**
 * An undefined filter stands for all requests to the bucket.
 */
export function usePutMetricsConfiguration() {
  return useChange({
    request: (configuration: Configuration & { filter: MetricsFilterChoice | undefined }) =>
      api.putBucketMetricsConfiguration(configuration),
    reason: 'Could not add config',
    touches,
  });
}

export function useDeleteMetricsConfiguration() {
  return useChange({
    request: (configuration: Configuration) => api.deleteBucketMetricsConfiguration(configuration),
    reason: 'Delete failed',
    touches,
  });
}
