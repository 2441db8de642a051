/*
 * Binds the bridge's trigger requests to the functions that read, add, update and remove triggers.
 * Each request first gets AWS access for its region and has its bucket name checked by holdBucket.
 * The three changes share one wrapper that turns a thrown error into an answer, while reading goes
 * through answerCoded.
 */
import { type TriggerAnswer, triggerRequests } from '@corvane/bridge/lambda/triggers.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireBucketName } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { type HeldAws, holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { addTrigger, TriggerConflict, updateTrigger } from './changeTriggers.ts';
import { readTriggers } from './readTriggers.ts';
import { removeTrigger } from './removeTrigger.ts';

/** Answers what starts a bucket's functions, and changes it. */
export function registerTriggers(requests: RequestRegistry, services: LambdaServices): void {
  const holdBucket = ({ bucketName, region }: { bucketName: string; region: string }) => {
    const aws = holdAws(services, region);
    requireBucketName(bucketName);
    return aws;
  };
  // Runs one change and answers with its result beside success, or with the failure. The request
  // is passed on whole, so the field names that the bridge uses must be those that the change
  // functions take.
  const change = async <Asked extends { bucketName: string; region: string }, Result extends object>(
    asked: Asked,
    make: (aws: HeldAws, asked: Asked) => Promise<Result>,
  ): Promise<TriggerAnswer<Result>> => {
    try {
      // holdBucket is called inside the try, so a refused bucket name comes back as a failure too.
      return { success: true, ...(await make(holdBucket(asked), asked)) };
    } catch (error) {
      const failure = failureOf(error, 'The trigger could not be changed.');
      if (!(error instanceof TriggerConflict)) return failure;
      // The code here comes after the spread and so wins over one that failureOf may have set.
      return { ...failure, code: 'TRIGGER_CONFLICT', conflicts: error.conflicts };
    }
  };

  registerHandlers(
    requests,
    triggerRequests,
  )(
    logged<typeof triggerRequests>({
      lambdaBuilderGetS3NotificationConfig: ({ bucketName, region, includeRoutes }) =>
        answerCoded("The bucket's triggers could not be read.", async () => {
          const aws = holdBucket({ bucketName, region });
          // Queues and rules are looked up where the bucket is. If that can't be found out, the
          // region of the request stands in, so reading goes on.
          const bucketRegion = await services.clients.locateBucket(bucketName).catch(() => region);
          return await readTriggers(aws, { bucketName, bucketRegion, includeRoutes });
        }),

      lambdaBuilderConfigureS3Trigger: (asked) => change(asked, addTrigger),

      lambdaBuilderUpdateS3TriggerConfig: (asked) => change(asked, updateTrigger),

      lambdaBuilderRemoveS3Trigger: (asked) => change(asked, removeTrigger),
    }),
  );
}
