/*
 * Lets a component start a backfill and stop one by its id. Both actions pass through `tried`, so
 * they share one `error`: it is cleared when either begins and set when either fails. A start
 * carries the count and the function's limits along with the request, because the review is worked
 * out from them while only `asked` is sent.
 */
import type { Backfill } from '@corvane/bridge/lambda/backfill.ts';
import { useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';

interface Approved {
  asked: Backfill;
  /** How many objects were counted. */
  count: number;
  memorySize: number | undefined;
  timeoutSeconds: number | undefined;
}

/** Starts backfills, once the user has accepted what they cost, and stops them. */
export function useBackfill() {
  const [error, setError] = useState<unknown>();
  const send = useChange({
    request: ({ asked }: Approved) =>
      api.lambdaBuilderStartBackfill({ ...asked, backfillId: `bf-${crypto.randomUUID()}` }),
    reason: 'Backfill failed to start',
    name: 'Backfill',
    // An unknown timeout stays undefined here instead of becoming NaN; 30 seconds become 30000.
    review: ({ asked, count, memorySize, timeoutSeconds }) => ({
      operation: 'lambda-invoke',
      region: asked.region,
      resource: `lambda://${asked.functionName}`,
      usage: {
        lambdaInvocations: count,
        lambdaMemoryMb: memorySize,
        lambdaDurationMs: timeoutSeconds && timeoutSeconds * 1000,
      },
      details: [
        `Invokes ${asked.functionName} asynchronously once for each of ${formatCount(count)} existing object(s) in s3://${asked.bucketName}/${asked.prefix ?? ''}`,
        'The cost range assumes every invocation runs to its timeout; real duration is usually much shorter.',
        'Anything the function writes or calls downstream happens for every object.',
      ],
    }),
  });
  const tried =
    <Args extends unknown[]>(action: (...args: Args) => Promise<unknown>) =>
    async (...args: Args) => {
      setError(undefined);
      try {
        await action(...args);
      } catch (problem) {
        // Declining the review is a choice and not a failure, so it leaves `error` empty. Other
        // problems end here too: the returned promise still resolves, and callers have to look at
        // `error`.
        if (!(problem instanceof ReviewDeclined)) setError(problem);
      }
    };
  const start = useSingleFlight(tried(send));
  // It ends when the calls that are under way have.
  const [stopped, setStopped] = useState<string>();
  const stop = useSingleFlight(
    tried(async (backfillId: string) => {
      // The id is kept only after the cancel request has succeeded; if it throws, `stopped` keeps
      // its former value.
      await answerOf(api.lambdaBuilderCancelBackfill({ backfillId }));
      setStopped(backfillId);
    }),
  );
  return { start, stop, stopped, error };
}
