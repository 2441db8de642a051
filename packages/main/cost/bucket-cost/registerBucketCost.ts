import { bucketCostRequests } from '@corvane/bridge/cost/bucketCost.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdAwsClient, locateBucket } from '../../bucket-settings/index.ts';
import { holdClient, type QueryServices } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';

/** Answers what a bucket's storage costs in a month, and where the bucket is. */
export function registerBucketCost(requests: RequestRegistry, services: QueryServices): void {
  const { clients } = services;

  const handlers = logged<typeof bucketCostRequests>({
    getBucketCost: ({ bucketName }) =>
      answerCoded('Failed to read the storage metrics', async () => {
        const checkSignIn = holdAwsClient(services, 'Cost estimates');
        const region = await locateBucket(clients, bucketName);
        // The client of CloudWatch takes long to load, and is of no use to the start of the program.
        const { estimateBucketCost } = await import('./estimateBucketCost.ts');
        const cloudWatch = await clients.getCloudWatchClient(region);
        checkSignIn();
        return await estimateBucketCost(cloudWatch, bucketName, region);
      }),

    getBucketRegion: ({ bucketName }) =>
      answerCoded('Failed to find the bucket', async () => {
        holdClient(services);
        return { region: await locateBucket(clients, bucketName) };
      }),
  });
  registerHandlers(requests, bucketCostRequests)(handlers);
}
