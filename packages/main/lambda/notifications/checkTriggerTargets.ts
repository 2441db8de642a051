/*
 * Looks up each function that a bucket's triggers name and reports those that can't be confirmed.
 * Triggers are first grouped by ARN, so a function is asked for once however many triggers share
 * it. Failures are collected by ARN and put back into the order of the triggers at the end;
 * functions that are found leave no entry.
 */
import type { Lambda } from '@aws-sdk/client-lambda';
import type { TriggerTargetProblem } from '@corvane/bridge/lambda/triggerTargets.ts';
import { inLanes } from '../../async/inLanes.ts';
import { extractAwsErrorCode, hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';

interface DirectTrigger {
  id?: string | undefined;
  functionArn?: string | undefined;
}

const lanes = 4;

/**
 * Finds the functions that are gone while a bucket's notifications still call them. One that may not be looked at is never
 * called gone.
 */
export async function checkLambdaTriggerTargets(
  triggers: readonly DirectTrigger[],
  lambdaIn: (region: string | undefined) => Promise<Pick<Lambda, 'getFunctionConfiguration'>>,
): Promise<TriggerTargetProblem[]> {
  const triggerIds = new Map<string, string[]>();
  for (const { id, functionArn } of triggers) {
    // Triggers a and e for one ARN give [a, e]. One without an id still gets its function checked
    // but adds nothing to the list, and one without an ARN is passed over.
    if (functionArn)
      triggerIds.set(functionArn, [...(triggerIds.get(functionArn) ?? []), ...(id ? [id] : [])]);
  }
  const problems = new Map<string, TriggerTargetProblem>();
  await inLanes(lanes, [...triggerIds.keys()], async (functionArn) => {
    try {
      // Elsewhere AWS knows nothing of it.
      const lambda = await lambdaIn(functionArn.split(':')[3] || undefined);
      // The configuration itself is not used; that the call succeeds is proof enough that the
      // function exists.
      await lambda.getFunctionConfiguration({ FunctionName: functionArn });
    } catch (error) {
      // Only these two signs count as gone. A denied, throttled or failed look-up becomes unknown,
      // with its error text for the user.
      const isGone = hasCode(error, 'ResourceNotFoundException') || httpStatusOf(error) === 404;
      problems.set(functionArn, {
        functionArn,
        triggerIds: triggerIds.get(functionArn)!,
        ...(isGone
          ? { status: 'missing' }
          : { status: 'unknown', error: messageOf(error) || extractAwsErrorCode(error) || 'Lookup failed' }),
      });
    }
  });
  // Look-ups may finish in any order, so the result follows the order in which the ARNs first
  // appeared.
  return [...triggerIds.keys()].flatMap((functionArn) => problems.get(functionArn) ?? []);
}
