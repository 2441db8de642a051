import { isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { isRewritten, originalTimeOf } from '../transferMark.ts';
import { lookAtBoth } from './isAlike.ts';
import type { SharedObject, Sides } from './sides.ts';

/** When two places were last brought in step. */
export interface LastRun {
  /** An ISO text; nothing when there was no such run. */
  at: string | undefined;
  /** Whether it has noted what it left there. Those of earlier versions did not. */
  isNoted: boolean;
}

/**
 * Whether somebody has changed or added what is at the destination since the last run. The copies of runs that were killed are
 * known by their marks, and so is an earlier one that was put back.
 */
export async function isEdited(sides: Sides, shared: SharedObject, lastRun: LastRun): Promise<boolean> {
  const { before, destination } = shared;
  const { lastModified } = destination;
  // The run may not have come to replacing it. Otherwise somebody has put it back.
  const isLeft = before && (before.replaced === undefined || before.replaced === lastModified?.getTime());
  if (isLeft && isSameETag(before.destination, destination.eTag)) return false;
  const [original, copy] = await lookAtBoth(sides, shared).catch((error) => {
    // Who may not look there can still copy.
    if (isDefiniteRefusal(error)) return [];
    throw error;
  });
  if (copy?.Metadata?.['mirelo-transfer-token'] !== undefined) {
    const [copied, known] = [originalTimeOf(copy), before?.written].map(inSeconds);
    return copied! < known! || isRewritten(copy, original);
  }
  if (lastRun.isNoted) return true;
  return lastRun.at !== undefined && lastModified !== undefined && lastModified > new Date(lastRun.at);
}

/** Only lists tell more of a time, and not all. */
const inSeconds = (time = Number.NaN) => Math.floor(time / 1000);
