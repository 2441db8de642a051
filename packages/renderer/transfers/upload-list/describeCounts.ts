/*
 * Turns a tally of upload ends into one phrase, leaving out the ends that are zero.
 */
import type { UploadEnd } from '@corvane/bridge/transfers/uploads.ts';
import { formatCount } from '../../text/formatNumbers.ts';

/**
 * The order of these keys is the order of the phrase; skipped uploads never appear in it.
 */
const words: Record<Exclude<UploadEnd, 'skipped'>, string> = {
  completed: 'done',
  error: 'failed',
  paused: 'paused',
  canceled: 'cancelled',
};

/** How many uploads have ended how, as in "37 done, 263 cancelled". */
export function describeCounts(counts: Readonly<Record<UploadEnd, number>>): string {
  const ends = Object.keys(words) as (keyof typeof words)[];
  return ends
    .filter((end) => counts[end] > 0)
    .map((end) => `${formatCount(counts[end])} ${words[end]}`)
    .join(', ');
}
