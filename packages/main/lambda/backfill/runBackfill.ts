/*
 * Lists the matching objects first and then sends them to the function over several lanes, telling
 * of progress on the way. The lanes share the counts, the error list and the Lambda client. A
 * refused object is counted and the run goes on, while a failed listing ends it with the phase
 * `error`. An abort stops the handing out of objects but not the calls under way, so the final
 * counts include those.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import type { KeyFilter } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { inLanes } from '../../async/inLanes.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import type { HeldAws } from '../holdAws.ts';
import { buildBackfillEvent } from '../trigger-modes/backfillEvent.ts';
import { listMatchingObjects, type MatchingObject } from './listMatchingObjects.ts';

export interface Backfill extends KeyFilter {
  functionName: string;
  bucketName: string;
  region: string;
  limit: number;
  concurrency: number;
}

export type BackfillNews = Omit<BackfillProgress, 'backfillId' | 'asked'>;

/** How many failures are described, and how often the window hears of progress, in milliseconds. */
const mostErrors = 20;
const pushInterval = 250;

/** Sends a function the objects of a bucket, each in an event of its own. Stopped, it still counts what it has sent by then. */
export async function runBackfill(
  aws: HeldAws,
  { functionName: FunctionName, bucketName, region, limit, concurrency, ...filter }: Backfill,
  { signal, tell }: { signal: AbortSignal; tell: (news: BackfillNews) => void },
): Promise<void> {
  const counts = { invoked: 0, failed: 0 };
  const errors: string[] = [];
  const place = { bucketName, region, partition: partitionOf(region) };
  // Replaced during the run. `send` reads it at each call, so the lanes go on with the newest
  // client.
  let lambda: Lambda;
  const send = async (object: MatchingObject) => {
    const { StatusCode } = await lambda.invoke({
      FunctionName,
      InvocationType: 'Event',
      Payload: JSON.stringify(buildBackfillEvent({ ...place, ...object })),
    });
    // Lambda answers 202 when it has queued an `Event` invocation. `invoked` thus counts accepted
    // events, not successful runs of the function.
    if (StatusCode !== 202) throw new Error(`Unexpected status ${StatusCode}`);
  };
  try {
    tell({ phase: 'listing', listed: 0, ...counts });
    const onPage = (listed: number) => tell({ phase: 'listing', listed, ...counts });
    const { objects } = await listMatchingObjects(aws.s3, { ...filter, bucketName, limit, signal, onPage });
    const listed = objects.length;
    // Lets the first finished object be told at once, whatever the clock says.
    let lastPush = Number.NEGATIVE_INFINITY;
    lambda = await aws.lambda();
    await inLanes(Math.min(concurrency, listed), untilStopped(objects, signal), async (object) => {
      try {
        await send(object);
        counts.invoked += 1;
      } catch (error) {
        counts.failed += 1;
        if (errors.length < mostErrors) errors.push(`${object.key}: ${messageOf(error) || String(error)}`);
        // A throttled object stays counted as failed and is not sent again. The pause slows this
        // lane only, and an abort cuts it short; the rejection that this causes is swallowed.
        if (hasCode(error, 'TooManyRequestsException'))
          await pause(1000, undefined, { signal }).catch(() => {});
      }
      // Objects finished within 250 ms of the last news skip both the news and the renewal of the
      // client below.
      if (performance.now() - lastPush <= pushInterval) return;
      lastPush = performance.now();
      tell({ phase: 'invoking', listed, ...counts });
      // The keys may have been renewed.
      if (!signal.aborted) lambda = await aws.lambda();
    });
    // The user needs no reason for what they have stopped themselves.
    const reason = signal.aborted && messageOf(signal.reason);
    // Signing out aborts with a message and ends as `error`; a cancel by the user has none and
    // ends as `cancelled`.
    if (reason) tell({ phase: 'error', listed, ...counts, errors, error: reason });
    else tell({ phase: signal.aborted ? 'cancelled' : 'done', listed, ...counts, errors });
  } catch (error) {
    tell({ phase: 'error', ...counts, errors, error: messageOf(error) || String(error) });
  }
}

/**
 * Looks at the signal whenever a lane asks for its next object, so an abort takes effect between
 * objects.
 */
function* untilStopped<Item>(items: readonly Item[], signal: AbortSignal): Generator<Item> {
  for (const item of items) {
    if (signal.aborted) return;
    yield item;
  }
}
