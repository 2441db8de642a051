import type { MoneyLeakFinding } from './findings.ts';

/** What a finding adds to a sum: what another one counts as well is left out. */
export function countedUsd({ monthlyUsd, sharedUsd = 0 }: MoneyLeakFinding): number {
  return (monthlyUsd ?? 0) - sharedUsd;
}

/** What findings add up to. Null when there are some, and nothing is known of what they cost: that is not zero. */
export function sumOfFindings(findings: readonly MoneyLeakFinding[]): number | null {
  if (findings.length && findings.every(({ monthlyUsd }) => monthlyUsd === null)) return null;
  return findings.reduce((sum, finding) => sum + countedUsd(finding), 0);
}

/** An amount in dollars as the report shows it, also one that is only known to be this at least. */
export function formatLeakUsd(
  amount: number | null | undefined,
  isLowerBound = false,
  /** What stands for an amount that is not known. */
  unknown = '—',
): string {
  if (!Number.isFinite(amount)) return unknown;
  return `${isLowerBound ? '≥ ' : ''}${inDollars(Number(amount))}`;
}

function inDollars(amount: number): string {
  if (amount > 0 && amount < 0.01) return '<$0.01';
  return `$${amount.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;
}
