/*
 * Turns the raw figures of a plan analysis into short texts, keeping small amounts from being
 * rounded to nothing.
 */
import { formatCount } from '../../../text/formatNumbers.ts';

const cents = new Intl.NumberFormat(undefined, { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const precise = new Intl.NumberFormat(undefined, { maximumFractionDigits: 2 });

export function formatPlanUsd(usd: number): string {
  // A third of a cent would round to $0.00 and look free. A true 0 still reads $0.00.
  return usd > 0 && usd < 0.01 ? '<$0.01' : `$${cents.format(usd)}`;
}

export function formatPlanCount(count: number): string {
  return formatCount(Math.round(count));
}

export function formatPlanTraffic(gb: number): string {
  // The step is at 1,024: 1536 becomes 1.5 TB, while 1023.5 stays in GB.
  return gb >= 1024 ? `${precise.format(gb / 1024)} TB` : `${precise.format(gb)} GB`;
}

/** Takes a share, of which 1 is the whole. */
export function formatPlanPercent(share: number): string {
  // Below one percent, decimals are kept: 0.004 reads 0.4% and not 0%. From there on, whole
  // percents do, so 0.5 reads 50%.
  return `${share < 0.01 ? precise.format(share * 100) : formatPlanCount(share * 100)}%`;
}
