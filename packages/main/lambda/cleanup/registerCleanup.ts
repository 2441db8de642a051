/*
 * Connects the cleanup request to its workflow: the handler takes the clients for the Region asked
 * for, checks that a bucket and a function are named, and then starts the removal. What throws on
 * the way goes through `failureOf` into the answer.
 */
import { cleanupRequests } from '@corvane/bridge/lambda/cleanup.ts';
import type { RequestRegistry } from '@corvane/shell';
import { failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { cleanupLambdaWorkflow } from './cleanupLambdaWorkflow.ts';

/** Removes functions with what belongs to them. */
export function registerCleanup(requests: RequestRegistry, services: LambdaServices): void {
  registerHandlers(
    requests,
    cleanupRequests,
  )(
    logged<typeof cleanupRequests>({
      async lambdaBuilderCleanupWorkflow(asked) {
        try {
          const aws = holdAws(services, asked.region);
          requireBucketName(asked.bucketName);
          requireInput(isFilled(asked.functionName), 'A function is required');
          // The `await` is needed: without it, a rejected workflow would get past the `catch`
          // below.
          return await cleanupLambdaWorkflow(aws, asked);
        } catch (error) {
          return failureOf(error, 'The function could not be removed.');
        }
      },
    }),
  );
}
