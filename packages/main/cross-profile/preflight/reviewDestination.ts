/*
 * Reads the ETags at the destination keys before an overwrite, within a limited time, and turns
 * them into a check for the user and a record for the transfer. reviewDestination first sorts out
 * selections that it cannot read, then hands the distinct destination keys to readETags, which
 * reads them in parallel lanes. The record is only given when every key was read. A prefix, too
 * many keys, lost time or a failed read leads to unpinned instead, which gives a warning without a
 * record.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { PreflightCheck } from '@corvane/bridge/cross-profile/preflight.ts';
import type { ReviewedDestination } from '@corvane/bridge/cross-profile/transferJob.ts';
import { inLanes } from '../../async/inLanes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findObject } from '../../s3/findObject.ts';
import { inThousands } from '../../text/inThousands.ts';
import { destinationKey } from '../destinationKey.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';
import { REVIEW_DESTINATION_ETAG_LIMIT } from '../request/transferOptions.ts';
import { clientFor } from './clientFor.ts';

/** Milliseconds for one look and for all together. */
const usualBudget = { concurrency: 16, perRead: 5000, overall: 12_000 };

/** Kept for what comes after the review. */
const margin = 3000;

/**
 * A warning comes without reviewedDestination, so a partly read destination is not handed on as if
 * it were whole.
 */
interface Review {
  check: Pick<PreflightCheck, 'status' | 'detail'>;
  reviewedDestination?: ReviewedDestination;
}

/**
 * Looks what an overwrite would replace, so that nothing else is replaced later. Where that is not possible, the user is told
 * what holds instead.
 */
export async function reviewDestination(
  client: S3Client,
  { destination, ...transfer }: RequiredTransfer,
  { signal, timeLeft }: { signal: AbortSignal; timeLeft: number },
  budget = usualBudget,
): Promise<Review> {
  const { keys } = transfer;
  if (!keys) return unpinned('A folder or prefix is selected, so destination objects are not read now');
  if (keys.length > REVIEW_DESTINATION_ETAG_LIMIT)
    return unpinned('More than 1,000 objects are selected, so destination objects are not read now');

  // Keys that lead to the same destination are read and counted once, so the total can be smaller
  // than the number of chosen keys.
  const places = new Set(keys.map((key) => destinationKey({ ...transfer, destination, id: '' }, key)));
  // With 9000.5 ms left this gives floor(6000.5) = 6000. Node's AbortSignal.timeout refuses
  // fractions, hence the rounding. With 2000 ms left it gives −1000, and readETags returns without
  // a read.
  const overall = Math.min(budget.overall, Math.floor(timeLeft - margin));
  let read: Awaited<ReturnType<typeof readETags>>;
  try {
    read = await readETags(client, destination.bucket, places, { ...budget, overall }, signal);
  } catch (error) {
    return unpinned(`Destination objects could not be read now (${messageOf(error)})`);
  }
  const { etags, isComplete } = read;
  const total = inThousands(places.size);
  if (!isComplete) {
    // These are the usual limits, 12 s and 5 s, even where less time was left for this review.
    const [most, perRead] = [budget.overall, budget.perRead].map((time) => Math.round(time / 1000));
    return unpinned(
      `The destination review ran out of time after reading ${inThousands(etags.size)} of ${total} destination object(s) (at most ${most} s, ${perRead} s per read), so destination objects are not pinned now`,
    );
  }
  // A null stands for a key that was read and held no object. It stays in the record, but does not
  // count as something to overwrite.
  const existing = [...etags.values()].filter((eTag) => eTag !== null).length;
  return {
    check: {
      status: 'pass',
      detail: `${inThousands(existing)} of ${total} destination object(s) exist and will be overwritten. A destination that changes or appears after this review is skipped ("changed since review"), not overwritten.`,
    },
    reviewedDestination: { bucket: destination.bucket, etags: Object.fromEntries(etags) },
  };
}

/** Reads as many as the time allows. Fails when a read fails for another reason. */
async function readETags(
  client: S3Client,
  bucket: string,
  keys: Iterable<string>,
  budget: typeof usualBudget,
  signal: AbortSignal,
): Promise<{ etags: Map<string, string | null>; isComplete: boolean }> {
  const etags = new Map<string, string | null>();
  if (budget.overall <= 0) return { etags, isComplete: false };
  const end = new AbortController();
  // One signal ends all reads: when the caller stops, when the time for all is up, or when this
  // method is done.
  const time = AbortSignal.any([signal, end.signal, AbortSignal.timeout(budget.overall)]);
  let isComplete = true;
  const read = async (key: string) => {
    const own = AbortSignal.any([time, AbortSignal.timeout(budget.perRead)]);
    try {
      own.throwIfAborted();
      const found = await findObject(clientFor(client, own), bucket, key);
      // Without an ETag there is nothing to compare later, so this counts as a failed read and not
      // as an empty place.
      if (found && !found.ETag) throw new Error(`S3 did not return an ETag for ${key}.`);
      etags.set(key, found?.ETag ?? null);
    } catch (error) {
      // The signal decides, not the kind of error: whatever an aborted read throws, it counts as
      // lost time. A refusal such as a 403 leaves isComplete true and is thrown on below.
      if (own.aborted) isComplete = false;
      throw error;
    }
  };
  try {
    await inLanes(budget.concurrency, keys, read);
  } catch (error) {
    if (isComplete) throw error;
  } finally {
    // Reads in other lanes may still be under way after one has failed; this cancels them.
    end.abort();
  }
  return { etags, isComplete };
}

function unpinned(reason: string): Review {
  const detail = `${reason}. Overwrite replaces whatever is at each destination key when that object is processed (conditioned on the ETag read immediately before the write). What is saved there after the transfer has begun stays.`;
  return { check: { status: 'warning', detail } };
}
