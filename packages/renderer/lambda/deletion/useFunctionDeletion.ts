/*
 * Runs a deletion from the question to the report. `remove` first looks up what else starts the
 * function, because the question lists it, and sends the request only after consent. The outcome
 * goes two ways: a toast in either case, and the `deletion` state when there are details that a
 * toast would not hold. The state stays until `dismiss` or the next confirmed deletion.
 */
import type { Failure } from '@corvane/bridge/failure.ts';
import type { CleanupResult } from '@corvane/bridge/lambda/cleanup.ts';
import type { FunctionTriggers } from '@corvane/bridge/lambda/maintenance.ts';
import { useState } from 'react';
import { answerOf, RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import { askToConfirm, useToast } from '../../ui/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';

/** How a deletion has ended, where there is more to say than that the function is gone. */
export interface Deletion extends CleanupResult {
  functionName: string;
}

/** Deletes functions with the triggers that a bucket has for them, after a question that names what else starts them. */
export function useFunctionDeletion(bucketName: string, onDeleted: (functionName: string) => void) {
  const { push } = useToast();
  const [deletion, setDeletion] = useState<Deletion>();
  const clean = useChange({
    request: api.lambdaBuilderCleanupWorkflow,
    // An empty `errors` list joins to an empty string, so `||` goes on to the general text where
    // `??` would stop at the blank.
    reason: (reply: Partial<CleanupResult & Failure>) =>
      reply.error || reply.errors?.join(', ') || 'An error occurred',
    // Names the cached data that a deletion makes stale: the notifications of buckets, and the
    // function list of the region concerned.
    touches: ({ region }) => [['eventNotifications'], ['lambdaBuilderFunctions', region]],
  });
  // With a `triggerId` the question and the toasts speak of that trigger too. The function is
  // deleted in both cases.
  const remove = async (functionArn: string, triggerId?: string) => {
    const { name: functionName, region } = functionPlaceOf(functionArn);
    // A failed lookup comes back as a line of text and does not reject, so the question can still
    // be asked.
    const others = await findOtherStarts(functionArn, bucketName);
    const message = 'S3 triggers connected to this bucket will be removed first.';
    const isAgreed = await askToConfirm({
      title: triggerId
        ? `Delete Lambda function "${functionName}" and remove trigger "${triggerId}"?`
        : `Delete Lambda function "${functionName}"?`,
      message: others.length > 0 ? `${message} This is not all that may start it:` : message,
      details: others.join('\n'),
      confirmLabel: 'Delete function',
    });
    if (!isAgreed) return;
    // Cleared after consent and not before, so a cancelled question leaves the earlier report in
    // place.
    setDeletion(undefined);
    try {
      const result = await clean({ functionName, bucketName, region, triggerId });
      onDeleted(functionName);
      // One leftover and no orphans give 1 + 0 > 0, so the details are kept. With neither, the
      // toast says enough.
      const isToRead = result.manualCleanup.length + result.removedOrphanTriggerIds.length > 0;
      if (isToRead) setDeletion({ ...result, functionName });
      const told = triggerId
        ? { title: 'Cleanup Complete', message: result.successes.join(', ') }
        : { title: 'Function Deleted', message: `Lambda function "${functionName}" has been deleted` };
      push({ variant: 'success', ...told });
    } catch (error) {
      const reply = error instanceof RequestFailure ? error.reply : undefined;
      // The key `resources` tells a full cleanup result from a plain failure. Without that test
      // the cast would hand the notice a reply that lacks the lists it reads.
      if (reply && 'resources' in reply) setDeletion({ ...(reply as CleanupResult), functionName });
      const title = triggerId ? 'Cleanup Partially Failed' : 'Delete Failed';
      push({ variant: 'error', title, message: messageOf(error, 'An error occurred') });
    }
  };
  return { remove, deletion, dismiss: () => setDeletion(undefined) };
}

/** What goes on to start a function when one bucket does no more, as far as that can be found out. */
async function findOtherStarts(functionArn: string, bucketName: string): Promise<string[]> {
  const { region } = functionPlaceOf(functionArn);
  try {
    // Awaited inside the `try`, so that a failed answer is caught here as well.
    const asked = api.lambdaBuilderGetFunctionTriggers({ functionArn, region });
    return describeOtherStarts(await answerOf(asked), bucketName);
  } catch (error) {
    return [`What else starts it could not be read: ${messageOf(error, 'Unknown error')}`];
  }
}

/**
 * Writes each source as one line for the question. For bucket `a`, calling buckets `a` and `b`
 * give just "Bucket b". An empty bucket list adds nothing, while a missing one adds a line saying
 * that it could not be read, so the user does not take silence for "none".
 */
function describeOtherStarts(
  { callingBuckets, eventBridgeRules, eventSourceMappings, warnings }: FunctionTriggers,
  bucketName: string,
): string[] {
  return [
    ...(callingBuckets ?? []).filter((each) => each !== bucketName).map((each) => `Bucket ${each}`),
    ...eventBridgeRules.map(({ name }) => `EventBridge rule ${name}`),
    ...eventSourceMappings.map(({ eventSourceArn = '' }) => `Queue or stream ${eventSourceArn}`),
    ...warnings,
    ...(callingBuckets ? [] : ['Whether other buckets start it could not be read.']),
  ];
}
