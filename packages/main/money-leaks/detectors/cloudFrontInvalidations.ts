/*
 * Projects this month's invalidation paths to the end of the month at the pace so far and, if that
 * exceeds the free allowance, returns one finding with the cost and the five distributions with
 * the most paths. Without evidence, or within the allowance, there is no finding. Where the scan
 * was capped, the finding is marked as a lower bound and as sampled.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import { inThousands } from '../../text/inThousands.ts';
import { DAY_MS } from '../evidence/days.ts';
import type { InvalidationEvidence } from '../rules/evidence.ts';
import { CLOUDFRONT_FREE_INVALIDATION_PATHS, invalidationMonthlyUsd } from '../rules/prices.ts';
import { usd } from '../rules/texts.ts';
import { severityFor } from '../rules/totals.ts';

/** More invalidated paths in this month than are free, or soon more. */
export function detectCloudFrontInvalidations(
  evidence: InvalidationEvidence | undefined,
): MoneyLeakFinding | undefined {
  if (!evidence) return undefined;
  const { monthStartMs, nowMs, pathsMonthToDate, capped, byDistribution } = evidence;
  const month = new Date(monthStartMs);
  // Day 0 of the next month is the last day of this one, in UTC like the start of the month.
  const daysInMonth = new Date(Date.UTC(month.getUTCFullYear(), month.getUTCMonth() + 1, 0)).getUTCDate();
  // At least one day counts as elapsed: 40 paths in the first hour of a 30-day month project to
  // 1,200, not 28,800.
  const elapsed = Math.min(daysInMonth, Math.max(1, (nowMs - monthStartMs) / DAY_MS));
  // 600 paths after 10 of 30 days give 1,800, of which 800 are above the free 1,000 and cost $4 at
  // $0.005 each.
  const projected = Math.round((pathsMonthToDate / elapsed) * daysInMonth);
  const billedPaths = Math.max(projected, pathsMonthToDate);
  if (billedPaths <= CLOUDFRONT_FREE_INVALIDATION_PATHS) return undefined;

  const monthlyUsd = invalidationMonthlyUsd(billedPaths);
  // toSorted makes a new array, so the evidence keeps its order.
  const top = byDistribution.toSorted((one, other) => other.paths - one.paths).slice(0, 5);
  return {
    id: 'cloudfront-invalidations:account',
    category: 'cloudfront-invalidations',
    title: 'CloudFront invalidations above the free allowance',
    summary: `${inThousands(pathsMonthToDate)}${capped ? '+' : ''} invalidation paths so far this month (≈${inThousands(projected)} projected). The first ${inThousands(CLOUDFRONT_FREE_INVALIDATION_PATHS)} per account are free.`,
    severity: severityFor(monthlyUsd),
    monthlyUsd,
    amountKind: 'cost-at-risk',
    basis: 'estimate',
    lowerBound: capped,
    dataQuality: capped ? 'sampled' : 'complete',
    costBasis: `(${inThousands(billedPaths)} projected paths − 1,000 free) × $0.005/path. Month to date ≈ ${usd(invalidationMonthlyUsd(pathsMonthToDate))}. Projection assumes the current daily pace continues.`,
    evidence: [
      `${inThousands(evidence.invalidationsCounted)} invalidation request(s) created since ${month.toISOString().slice(0, 10)} (UTC).`,
      ...top.map(
        ({ id, domain, paths, invalidations }) =>
          `${id}${domain ? ` (${domain})` : ''}: ${inThousands(paths)} path(s) in ${invalidations} request(s).`,
      ),
      ...(capped ? ['Invalidation details were capped by the scan budget; the true count is higher.'] : []),
    ],
    recommendation:
      'Use versioned file names (app.3f9c.js) so deploys never need invalidations, or invalidate with one wildcard path such as /assets/*: a wildcard counts as a single path.',
  };
}
