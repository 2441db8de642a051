/*
 * Grades monthly amounts, orders findings and adds them up for the report. Sorting reads the
 * severity that a finding already carries and does not work it out again from the amount. The
 * totals depend on neither order nor severity, so findings may be summarized before or after
 * sorting.
 */
import { sumOfFindings } from '@corvane/bridge/money-leaks/amounts.ts';
import {
  CATEGORY_LABELS,
  type CategoryTotal,
  type LeakCategory,
  type LeakSeverity,
  type MoneyLeakFinding,
  type MoneyLeaksTotals,
} from '@corvane/bridge/money-leaks/findings.ts';

/** How much an amount a month matters. */
export function severityFor(monthlyUsd: number | null): LeakSeverity {
  // An unknown amount is not a small one: null gives 'info', while 0 goes on to 'low'.
  if (monthlyUsd === null) return 'info';
  if (monthlyUsd >= 100) return 'high';
  return monthlyUsd >= 10 ? 'medium' : 'low';
}

const SEVERITY_ORDER: Record<LeakSeverity, number> = { high: 0, medium: 1, low: 2, info: 3 };

/** What matters most first. */
export function sortFindings(findings: readonly MoneyLeakFinding[]): MoneyLeakFinding[] {
  // Without a monthly amount the upper bound decides the place within a severity; with neither,
  // the finding counts as 0.
  const amountOf = ({ monthlyUsd, upperBoundUsd }: MoneyLeakFinding) => monthlyUsd ?? upperBoundUsd ?? 0;
  return findings.toSorted(
    (one, other) =>
      SEVERITY_ORDER[one.severity] - SEVERITY_ORDER[other.severity] ||
      amountOf(other) - amountOf(one) ||
      one.id.localeCompare(other.id),
  );
}

export function summarizeFindings(findings: readonly MoneyLeakFinding[]): MoneyLeaksTotals {
  // An amount of 0 is still priced. Of 5 findings with 2 nulls, 3 are priced and insufficientCount
  // is 2.
  const priced = findings.filter(({ monthlyUsd }) => monthlyUsd !== null);
  const sumOf = (some: readonly MoneyLeakFinding[]) => sumOfFindings(some) ?? 0;
  const totalOf = (category: LeakCategory): CategoryTotal => {
    const own = findings.filter((finding) => finding.category === category);
    return { count: own.length, monthlyUsd: sumOf(own) };
  };
  // Starting from the labels gives a category without findings its entry too, with count 0.
  const categories = Object.keys(CATEGORY_LABELS) as LeakCategory[];
  return {
    savingsUsd: sumOf(priced.filter(({ amountKind }) => amountKind === 'savings')),
    costAtRiskUsd: sumOf(priced.filter(({ amountKind }) => amountKind !== 'savings')),
    lowerBound: priced.some(({ lowerBound }) => lowerBound),
    findingCount: findings.length,
    insufficientCount: findings.length - priced.length,
    byCategory: Object.fromEntries(
      categories.map((category) => [category, totalOf(category)]),
    ) as MoneyLeaksTotals['byCategory'],
  };
}
