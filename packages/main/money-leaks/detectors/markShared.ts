import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import type { BucketLeakInput, InventoryEvidence } from '../rules/evidence.ts';
import { usd } from '../rules/texts.ts';
import { transitionSavingsUsd } from './standardWithoutTransition.ts';

/**
 * Notes what two findings of a bucket promise for the same old bytes: logs that could be deleted could not be moved as well,
 * and one prefix may lie within another. Sums count that once.
 */
export function markShared(
  findings: readonly MoneyLeakFinding[],
  { region, inventory }: Pick<BucketLeakInput, 'region' | 'inventory'>,
  options: DetectionOptions,
): MoneyLeakFinding[] {
  if (!inventory) return [...findings];
  const prefixes = findings.flatMap(({ fix }) => (fix?.kind === 'log-expiration' ? fix.prefix : []));
  const isWithinOther = (prefix: string) =>
    prefixes.some((other) => other !== prefix && prefix.startsWith(other));
  const outermost = prefixes.filter((prefix) => !isWithinOther(prefix));

  return findings.map((finding) => {
    const { fix, monthlyUsd } = finding;
    if (!monthlyUsd) return finding;
    if (fix?.kind === 'log-expiration' && isWithinOther(fix.prefix)) return share(finding, monthlyUsd);
    if (fix?.kind !== 'transition') return finding;
    const rest = withoutLogs(inventory, outermost);
    return share(finding, monthlyUsd - transitionSavingsUsd(rest, region, options));
  });
}

function share(finding: MoneyLeakFinding, sharedUsd: number): MoneyLeakFinding {
  if (sharedUsd <= 0) return finding;
  const note = `${usd(sharedUsd)} of this is for old logs that another finding counts as well. The totals count it once.`;
  return { ...finding, sharedUsd, evidence: [...finding.evidence, note] };
}

/** What could still be moved once the old logs under these prefixes are deleted. */
function withoutLogs(
  { standardOlderEligibleForTiering: eligible, logPrefixOlder }: InventoryEvidence,
  prefixes: readonly string[],
) {
  const logs = prefixes.flatMap((prefix) => logPrefixOlder.get(prefix)?.eligibleForTiering ?? []);
  return {
    bytes: logs.reduce((rest, { bytes }) => rest - bytes, eligible.bytes),
    objectCount: logs.reduce((rest, { objectCount }) => rest - objectCount, eligible.objectCount),
  };
}
