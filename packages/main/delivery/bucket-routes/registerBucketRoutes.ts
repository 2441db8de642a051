import { bucketRouteRequests } from '@corvane/bridge/delivery/bucketRoutes.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type AwsServices, holdClient } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { bucketNameFault, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { routesToBucket } from './routesToBucket.ts';

/** Answers on which ways CloudFront comes to a bucket. */
export function registerBucketRoutes(requests: RequestRegistry, services: AwsServices): void {
  const handlers = logged<typeof bucketRouteRequests>({
    cloudFrontListBucketRoutes: ({ bucketName }) =>
      answerCoded('Unknown AWS error', async () => {
        const getClient = holdClient(services);
        requireInput(
          !getClient().config.isCustomEndpoint,
          'CloudFront tools are AWS-only and are unavailable while an S3-compatible endpoint is active.',
          'UNSUPPORTED_ENDPOINT',
        );
        requireInput(!bucketNameFault(bucketName), 'A valid bucket name is required');
        // The client of CloudFront is large, and of no use to the start of the program.
        const { listDistributions } = await import('./listDistributions.ts');
        const distributions = await listDistributions(services, getClient);
        return { routes: distributions.flatMap((each) => routesToBucket(each, bucketName)) };
      }),
  });
  registerHandlers(requests, bucketRouteRequests)(handlers);
}
