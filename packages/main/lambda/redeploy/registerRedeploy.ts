/*
 * Answers two requests about redeploying: a check of many functions in advance and the full load
 * of one. Both validate the place, hold the AWS clients for its region and read the bucket's
 * notifications before they look at a function. They share inspectRedeployTarget, the check
 * directly and the load through prepareRedeploy, so what it refuses early it also refuses later.
 * The check reports a failed look for each function by itself, while the load turns an error into
 * one failed answer.
 */
import { type RedeployEligibility, redeployRequests } from '@corvane/bridge/lambda/redeploy.ts';
import type { RequestRegistry } from '@corvane/shell';
import { inLanes } from '../../async/inLanes.ts';
import { readNotifications } from '../../bucket-settings/index.ts';
import { isAwsRegionName } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { bucketNameFault, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { inspectRedeployTarget, type RedeployTarget } from './inspectRedeployTarget.ts';
import { prepareRedeploy } from './prepareRedeploy.ts';
import { RedeployRefusal } from './refusal.ts';

/**
 * The pattern ends after the function name, so an ARN with a version or alias, such as one ending
 * in resize:live, does not match.
 */
const FUNCTION_ARN = /^arn:aws[a-z-]*:lambda:[a-z\d-]+:\d{12}:function:[\w-]{1,64}$/i;
const MAX_FUNCTIONS = 50;
const lanes = 4;

/** Brings functions that stand at AWS back into the builder. */
export function registerRedeploy(requests: RequestRegistry, services: LambdaServices): void {
  // Throws for a bad bucket name or region, so both handlers call it where errors are turned into
  // answers.
  const hold = ({ bucketName, region }: { bucketName: string; region: string }) => {
    requireInput(!bucketNameFault(bucketName), 'A valid bucket name is required.');
    requireInput(isAwsRegionName(region), 'A valid AWS region is required.');
    return holdAws(services, region);
  };
  const isFunctionArn = (value: unknown) => typeof value === 'string' && FUNCTION_ARN.test(value);

  registerHandlers(
    requests,
    redeployRequests,
  )(
    logged<typeof redeployRequests>({
      lambdaBuilderRedeployEligibility: ({ functionArns: asked, ...place }) =>
        answerCoded('Could not check which functions can be redeployed', async () => {
          const aws = hold(place);
          // Anything but an array counts as an empty list and gives empty results.
          const functionArns = Array.isArray(asked) ? asked : [];
          requireInput(
            functionArns.length <= MAX_FUNCTIONS && functionArns.every(isFunctionArn),
            `Provide up to ${MAX_FUNCTIONS} Lambda function ARNs.`,
          );
          const { bucketName } = place;
          // Read once and shared, so fifty functions do not cost fifty reads of the same bucket.
          // If this read fails, the whole check fails.
          const notification = await readNotifications(aws.s3(), bucketName);
          const results: Record<string, RedeployEligibility> = {};
          await inLanes(lanes, functionArns, async (functionArn) => {
            const look = (target: RedeployTarget) => inspectRedeployTarget(aws, target);
            // reasonAgainst turns a rejection into a result, so one function that fails does not
            // end the check for the rest.
            results[functionArn] = await look({ functionArn, bucketName, notification }).then(
              ({ trigger }) => ({ redeployable: true, triggerMode: trigger.mode }),
              reasonAgainst,
            );
          });
          return { results };
        }),

      async lambdaBuilderPrepareRedeploy({ functionArn, ...place }) {
        try {
          const aws = hold(place);
          requireInput(isFunctionArn(functionArn), 'A valid Lambda function ARN is required.');
          const { bucketName } = place;
          const notification = await readNotifications(aws.s3(), bucketName);
          const target = { functionArn, bucketName, notification };
          return { success: true, ...(await prepareRedeploy(aws, target, services.stash)) };
        } catch (error) {
          const failure = failureOf(error, 'Could not load the function for redeploy');
          // The flag sets a function that cannot be redeployed as it stands apart from a load that
          // may work on another try.
          return error instanceof RedeployRefusal ? { ...failure, refused: true } : failure;
        }
      },
    }),
  );
}

/** What could not be found out is looked at again when the user wants to redeploy it. */
function reasonAgainst(error: unknown): RedeployEligibility {
  // Just a refusal rules a function out. Throttling or a missing right, say, leaves it
  // redeployable with a note.
  if (error instanceof RedeployRefusal) return { redeployable: false, reason: error.message };
  const reason = messageOf(error) || 'unknown error';
  return { redeployable: true, reason: `Couldn't check in advance: ${reason}` };
}
