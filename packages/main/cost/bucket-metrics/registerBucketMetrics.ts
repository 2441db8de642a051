/*
 * Connects the window's requests about storage, metrics and configurations to the functions that
 * do the work. Each handler runs inside answerCoded with its own failure text, so the checks and
 * the AWS calls throw and need no handling here. Input is checked before the first request to AWS
 * wherever a handler checks it. The metrics handler has the longest path: it validates, finds the
 * Region, loads the reader, gets a client for that Region and only then reads.
 */
import { bucketMetricsRequests } from '@corvane/bridge/cost/bucketMetrics.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdAwsClient, locateBucket } from '../../bucket-settings/index.ts';
import { holdClient, type QueryServices } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { analyzeStorage } from './analyzeStorage.ts';
import { toMetricInput } from './metricInput.ts';
import {
  deleteMetricsConfiguration,
  listAnalyticsConfigurations,
  listMetricsConfigurations,
  putMetricsConfiguration,
  readFilterChoice,
} from './metricsConfigurations.ts';

/** Answers the window's requests for what a bucket holds by storage class, and what CloudWatch counts of it. */
export function registerBucketMetrics(requests: RequestRegistry, services: QueryServices): void {
  const { clients } = services;
  // Called anew in each handler, not once at registration, so that it goes by the connection of
  // that moment. The result serves as the client function for the S3 calls.
  const takeClient = () => holdAwsClient(services, 'CloudWatch metrics');

  const handlers = logged<typeof bucketMetricsRequests>({
    getBucketStorageAnalysis: (objects) =>
      answerCoded('Failed to analyze storage', () => analyzeStorage(holdClient(services), objects)),

    getBucketCloudWatchMetrics: (query) =>
      answerCoded('Failed to get CloudWatch metrics', async () => {
        // Taken before the first await, so that it belongs to the connection under which the
        // request was made.
        const checkSignIn = takeClient();
        // Comes before the bucket is located, so a query that cannot be answered costs no request.
        const input = toMetricInput(query);
        // A bucket's metrics are in its own Region alone, and CloudWatch leads nobody there.
        const region = await locateBucket(clients, query.bucketName);
        // The client of CloudWatch takes long to load, and is of no use to the start of the program.
        const { readMetric } = await import('./readMetric.ts');
        const cloudWatch = await clients.getCloudWatchClient(region);
        // Called for its check alone, as the client it gives is dropped. Several awaits lie
        // behind, during which the user may have changed the connection.
        checkSignIn();
        return await readMetric(cloudWatch, input);
      }),

    listBucketMetricsConfigurations: ({ bucketName }) =>
      answerCoded('Failed to list metrics configs', async () => ({
        configurations: await listMetricsConfigurations(takeClient(), bucketName),
      })),

    putBucketMetricsConfiguration: ({ bucketName, id, filter }) =>
      answerCoded('Failed to set metrics config', async () => {
        requireInput(isFilled(id), 'Metric configuration ID is required', 'ValidationError');
        const Filter = readFilterChoice(filter);
        // Without a choice the Filter key is left out altogether, which makes S3 count all
        // requests. The id is not enough to keep an old filter: the write replaces the whole
        // configuration.
        await putMetricsConfiguration(takeClient(), bucketName, { Id: id, ...(Filter && { Filter }) });
        return {};
      }),

    deleteBucketMetricsConfiguration: ({ bucketName, id }) =>
      answerCoded('Failed to delete metrics config', async () => {
        requireInput(isFilled(id), 'Metric configuration ID is required', 'ValidationError');
        // The id is sent as it came; the check above only establishes that it is filled.
        await deleteMetricsConfiguration(takeClient(), bucketName, id);
        return {};
      }),

    listBucketAnalyticsConfigurations: ({ bucketName }) =>
      answerCoded('Failed to list analytics configs', async () => ({
        configurations: await listAnalyticsConfigurations(takeClient(), bucketName),
      })),
  });
  registerHandlers(requests, bucketMetricsRequests)(handlers);
}
