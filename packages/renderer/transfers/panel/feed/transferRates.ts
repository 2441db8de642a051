import type { TransferRow } from '../rows/transferRow.ts';

/** How fast a transfer was when the list was last read. */
interface RateSample {
  bytes: number;
  /** In milliseconds since the epoch. */
  at: number;
  /** Bytes per second, smoothed. */
  rate: number;
}

/** The samples by the ids of the rows. */
export type TransferRates = Readonly<Record<string, RateSample>>;

/** Measures anew how fast the running transfers are. */
export function updateTransferRates(
  before: TransferRates,
  rows: readonly TransferRow[],
  now: number,
): TransferRates {
  const rates: Record<string, RateSample> = {};
  for (const { id, group, transferredBytes: bytes } of rows)
    if (group === 'active' && bytes !== undefined)
      rates[id] = { bytes, at: now, rate: rateOf(before[id], bytes, now) };
  return rates;
}

function rateOf(before: RateSample | undefined, bytes: number, now: number): number {
  if (!before || bytes < before.bytes) return 0;
  if (now <= before.at) return before.rate;
  const current = ((bytes - before.bytes) / (now - before.at)) * 1000;
  const rate = before.rate === 0 ? current : 0.6 * before.rate + 0.4 * current;
  // Otherwise one that stands still would never quite stop, and have years left.
  return rate < 1 ? 0 : rate;
}
