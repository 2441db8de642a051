/*
 * Connects the request for a bucket's routes with the search for them: the name is checked, the
 * distributions are listed, and each contributes its routes to one flat list. Failures on the way
 * go through `answerCoded`.
 */
import { bucketRouteRequests } from '@corvane/bridge/delivery/bucketRoutes.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { bucketNameFault, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import type { AskCloudFront } from '../cloudfront/askCloudFront.ts';
import { listDistributions } from '../cloudfront/listDistributions.ts';
import { routesToBucket } from './routesToBucket.ts';

/** Answers on which ways CloudFront comes to a bucket. */
export function registerBucketRoutes(requests: RequestRegistry, ask: AskCloudFront): void {
  const handlers = logged<typeof bucketRouteRequests>({
    cloudFrontListBucketRoutes: ({ bucketName }) =>
      answerCoded('Unknown AWS error', () =>
        ask(async (cloudFront) => {
          // This has to precede the listing, so that no request is spent on a name that no bucket
          // can have.
          requireInput(!bucketNameFault(bucketName), 'A valid bucket name is required');
          const distributions = await listDistributions(cloudFront);
          // A distribution may give no route or several, one for each fitting origin.
          return { routes: distributions.flatMap((each) => routesToBucket(each, bucketName)) };
        }),
      ),
  });
  registerHandlers(requests, bucketRouteRequests)(handlers);
}
