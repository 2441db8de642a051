/*
 * Puts dollar amounts into words for the Markdown report, with one wording for a known amount, one
 * for a mere ceiling and one for neither.
 */
import { formatLeakUsd } from '@corvane/bridge/money-leaks/amounts.ts';
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';

export function formatUsdAmount(amount: number | null | undefined, isLowerBound = false): string {
  return formatLeakUsd(amount, isLowerBound, 'unknown');
}

/** What a finding is about in dollars, and that this is an estimate. */
export function amountLabel({ monthlyUsd, upperBoundUsd, amountKind, lowerBound }: MoneyLeakFinding): string {
  // Compared with null rather than by truthiness, so a known amount of zero still reads as an
  // amount.
  if (monthlyUsd !== null) {
    const kind = amountKind === 'savings' ? 'savings' : 'cost at risk';
    return `${formatUsdAmount(monthlyUsd, lowerBound)}/mo ${kind} (estimate)`;
  }
  return upperBoundUsd === undefined
    ? 'Insufficient data'
    : `Insufficient data (ceiling ${formatUsdAmount(upperBoundUsd)}/mo, estimate)`;
}
