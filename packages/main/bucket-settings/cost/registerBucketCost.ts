/*
 * Answers two requests about a bucket: what its storage costs, and in which Region it lies. Both
 * use the same lookup, which puts a sentence in place of an error that has no message. The
 * estimate needs the Region first, because the CloudWatch client is made for it.
 */
import { bucketCostRequests } from '@corvane/bridge/bucket-settings/cost.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { extractAwsErrorCode, isMissing } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';

/** Answers what a bucket's storage costs in a month, and where the bucket is. */
export function registerBucketCost(requests: RequestRegistry, services: BucketSettingsServices): void {
  const { clients } = services;
  const locate = (bucketName: string) => clients.locateBucket(bucketName).catch(explainUnknownPlace);

  const handlers = logged<typeof bucketCostRequests>({
    getBucketCost: ({ bucketName }) =>
      answerCoded('Failed to read the storage metrics', async () => {
        // Taken before the first wait, so that it belongs to the moment the request came in.
        const checkSignIn = holdAwsClient(services, 'Cost estimates');
        const region = await locate(bucketName);
        // The client of CloudWatch takes long to load, and is of no use to the start of the program.
        const { estimateBucketCost } = await import('./estimateBucketCost.ts');
        const cloudWatch = await clients.getCloudWatchClient(region);
        // Called once the Region, the module and the client have been waited for, and before the
        // estimate begins.
        checkSignIn();
        return await estimateBucketCost(cloudWatch, bucketName, region);
      }),

    getBucketRegion: ({ bucketName }) =>
      answerCoded('Failed to find the bucket', async () => {
        holdClient(services);
        // Nothing but the lookup is done here, so this request needs no CloudWatch client.
        return { region: await locate(bucketName) };
      }),
  });
  registerHandlers(requests, bucketCostRequests)(handlers);
}

/** S3 refuses this question without a word. */
function explainUnknownPlace(error: unknown): never {
  // An error that already says something is passed on untouched.
  if (messageOf(error)) throw error;
  const reason = isMissing(error)
    ? 'There is no bucket of this name.'
    : 'AWS did not tell in which Region the bucket is.';
  // The code of the first error is kept, so only the sentence is new.
  throw codedError(extractAwsErrorCode(error), reason);
}
