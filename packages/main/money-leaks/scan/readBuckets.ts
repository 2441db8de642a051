/*
 * Scans the chosen buckets in parallel lanes and records at each one how it went, so that one
 * failing bucket does not end the others. Before a bucket is begun, a shared check decides whether
 * going on makes sense. Log targets found on the way are filed once the lanes have ended.
 */
import { inLanes } from '../../async/inLanes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { UnreachableError } from '../evidence/requestGate.ts';
import { scanBucket } from '../evidence/scanBucket.ts';
import type { BucketWorkItem } from '../evidence/workItem.ts';
import { addLogSource, bucketsToRead, type ScanRun, takeStop } from './scanRun.ts';

const BUCKET_CONCURRENCY = 4;

/** So many buckets in a row that cannot be reached tell that there is no connection at all. */
const mostUnreachable = 8;

/** Reads the buckets, a few at a time. `onRead` hears of each that has ended. */
export async function readBuckets(run: ScanRun, onRead: () => void): Promise<void> {
  const { s3, deps, options, scope, halt, budget } = run;
  const withLogging = scope === 'account';
  const { getOwnedUploads } = deps;
  let unreachable = 0;

  const reasonToSkip = () => {
    // Copies the halt into the run, so that the report says cancelled even if no request was
    // refused because of it.
    run.cancelled ||= halt.aborted;
    if (run.cancelled) return 'scan cancelled';
    if (budget.exhausted) return 'request budget reached';
    return unreachable >= mostUnreachable ? 'no connection' : undefined;
  };
  const read = async (item: BucketWorkItem) => {
    const { status } = item;
    const reason = reasonToSkip();
    if (reason) {
      status.status = 'skipped';
      status.notes.push(`Skipped: ${reason}.`);
      return;
    }
    run.tell('buckets', item.name);
    try {
      await scanBucket(item, { s3, getOwnedUploads, options, withLogging });
      // Only a bucket that was read resets the count; other errors leave it as it is. Five
      // unreachable buckets, a good one and five more do not reach the limit of 8.
      unreachable = 0;
    } catch (error) {
      const stop = takeStop(run, error);
      const isUnreachable = error instanceof UnreachableError;
      if (isUnreachable) unreachable += 1;
      status.status = stop || isUnreachable ? 'partial' : 'error';
      status.notes.push(stop ? stopNotes[stop] : messageOf(error));
    }
    // Skipped buckets have returned above, so the count of finished buckets can end below the
    // total.
    onRead();
    run.tell('buckets');
  };

  const items = bucketsToRead(run);
  await inLanes(BUCKET_CONCURRENCY, items, read);
  // Turns the relation round: the source is filed under the bucket that receives the logs, where
  // analyze looks it up.
  for (const { name, logTarget } of items)
    if (logTarget)
      addLogSource(run, logTarget.target, {
        source: 'server-access-logs',
        origin: `bucket ${name}`,
        prefix: logTarget.prefix,
      });
  if (!withLogging)
    run.accountChecks.push({
      name: 'Server access log targets',
      status: 'skipped',
      detail: 'Which buckets deliver access logs into this bucket is only checked in an account-wide scan.',
    });
}

/**
 * The keys are what takeStop can return, so another kind of stop needs a note here too.
 */
const stopNotes = {
  cancelled: 'Scan cancelled while this bucket was in progress.',
  exhausted: 'Request budget reached while this bucket was in progress.',
};
