import { countedUsd, formatLeakUsd } from '@corvane/bridge/money-leaks/amounts.ts';
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';

/** What a finding costs in a month, or how little is known of that. */
export function formatFindingMonthly({
  monthlyUsd,
  lowerBound,
  upperBoundUsd,
}: Pick<MoneyLeakFinding, 'monthlyUsd' | 'lowerBound' | 'upperBoundUsd'>): string {
  if (monthlyUsd !== null) return `${formatLeakUsd(monthlyUsd, lowerBound)}/mo`;
  return upperBoundUsd === undefined ? 'not enough data' : `up to ${formatLeakUsd(upperBoundUsd)}/mo`;
}

interface FindingGroup {
  bucket: string;
  findings: MoneyLeakFinding[];
  /** Of what is known. What stands in two findings counts once. */
  monthlyUsd: number;
}

/** The findings of each bucket, those that cost most first. */
export function groupFindingsByBucket(findings: readonly MoneyLeakFinding[]): FindingGroup[] {
  return [...Map.groupBy(findings, ({ bucket = 'Account-wide' }) => bucket)]
    .map(([bucket, own]) => ({
      bucket,
      findings: own,
      monthlyUsd: own.reduce((sum, finding) => sum + countedUsd(finding), 0),
    }))
    .sort((one, other) => other.monthlyUsd - one.monthlyUsd || one.bucket.localeCompare(other.bucket));
}
