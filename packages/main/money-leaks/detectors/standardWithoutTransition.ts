/*
 * Reports Standard data in a bucket whose lifecycle has no enabled rule that moves or expires
 * current objects. With inventory evidence it knows object ages and gives a savings estimate;
 * without it, it falls back to the CloudWatch total and gives only a ceiling. Both ways share the
 * same id, category and proposed fix, so a bucket gets at most one such finding. The choice of
 * target class runs through the pricing, the labels and the advice.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { inThousands } from '../../text/inThousands.ts';
import {
  type BucketLeakInput,
  type InventoryEvidence,
  type ObjectAggregate,
  readable,
} from '../rules/evidence.ts';
import { intelligentTieringMonthlySavingsUsd, standardIaTransitionEstimate } from '../rules/prices.ts';
import { hasCurrentExpiration, hasTransition } from '../rules/ruleCoverage.ts';
import { formatBytesShort, usd } from '../rules/texts.ts';
import { severityFor } from '../rules/totals.ts';

/** Old data in S3 Standard that no rule ever moves to a cheaper storage class. */
export function detectStandardWithoutTransition(
  input: BucketLeakInput,
  options: DetectionOptions,
): MoneyLeakFinding | undefined {
  const { standardAgeDays: days, transitionTarget, minStandardBytes } = options;
  // A lifecycle that could not be read ends the check, because a rule may exist unseen. A bucket
  // without any configuration arrives with an empty rule list instead, and goes on as unmanaged.
  const lifecycle = readable(input.lifecycle);
  // A disabled rule does not count. One enabled rule with either a transition or an expiration of
  // current objects is enough to silence the finding.
  const isManaged = lifecycle?.rules.some(
    (rule) => rule.Status === 'Enabled' && (hasTransition(rule) || hasCurrentExpiration(rule)),
  );
  if (!lifecycle || isManaged) return undefined;

  const { bucket, region, inventory } = input;
  const label = transitionTarget === 'STANDARD_IA' ? 'S3 Standard-IA' : 'S3 Intelligent-Tiering';
  // The const assertion keeps values such as 'savings' and 'transition' as literal types. Widened
  // to string, they would no longer fit a finding's fields once spread into it.
  const common = {
    id: `standard-no-transition:${bucket}`,
    category: 'standard-no-transition',
    bucket,
    region,
    amountKind: 'savings',
    basis: 'estimate',
    lowerBound: false,
    fix: { kind: 'transition', days, storageClass: transitionTarget },
    fixLabel: `Transition to ${label} after ${days} days`,
  } as const;
  // Once inventory evidence exists, this branch always returns. Too little old data therefore ends
  // in no finding, rather than in a fallback to the vaguer CloudWatch figures.
  if (inventory) {
    const { standardOlder } = inventory;
    // The threshold looks at all old Standard bytes, but the amount is priced from the objects
    // large enough for tiering. A bucket full of small old objects can thus pass here and still
    // show a small saving.
    if (standardOlder.bytes < minStandardBytes) return undefined;
    const older = formatBytesShort(standardOlder.bytes);
    const { monthlyUsd, costBasis, warnings } = estimate(inventory, region, options);
    return {
      ...common,
      title: `Old Standard data with no transition rule in ${bucket}`,
      summary: `${older} has sat in S3 Standard for more than ${days} days with no lifecycle transition.`,
      severity: severityFor(monthlyUsd),
      monthlyUsd,
      dataQuality: 'complete',
      costBasis,
      evidence: [
        `S3 Inventory (${inventory.asOf ?? 'latest run'}): ${inThousands(standardOlder.objectCount)} Standard object(s), ${older}, last modified more than ${days} days ago.`,
        ...warnings,
      ],
      recommendation:
        transitionTarget === 'STANDARD_IA'
          ? 'Transition objects you rarely read to Standard-IA. Data that is read often should stay in Standard: IA charges retrieval per GB and a 30-day minimum.'
          : 'Transition to Intelligent-Tiering, which moves unread objects to cheaper tiers automatically with no retrieval fees. Small objects (< 128 KB) are not tiered.',
    };
  }

  const bytes = readable(input.storage)?.bytesByType.StandardStorage ?? 0;
  // The first test matters when the threshold is 0: unreadable storage counts as 0 bytes above,
  // and 0 < 0 would let it through as a finding.
  if (!readable(input.storage) || bytes < minStandardBytes) return undefined;
  const size = formatBytesShort(bytes);
  // The amount stays null and the figure goes into the upper bound, since nothing tells how much
  // of the data is old. The object count is unknown too; passing 0 keeps per-object charges from
  // lowering the ceiling.
  return {
    ...common,
    title: `Standard data with no transition rule in ${bucket}`,
    summary: `${size} is in S3 Standard with no lifecycle transition. Object ages are unknown, so savings cannot be estimated reliably.`,
    severity: 'info',
    monthlyUsd: null,
    upperBoundUsd: transitionSavingsUsd({ bytes, objectCount: 0 }, region, options),
    dataQuality: 'insufficient',
    costBasis: `Insufficient data: CloudWatch reports ${size} of Standard storage but not object ages. The ceiling assumes all of it is older than ${days} days and unread. Build an S3 Inventory local index for this bucket for an exact estimate.`,
    evidence: [
      `CloudWatch BucketSizeBytes (StandardStorage): ${size}.`,
      'No S3 Inventory local index is available for this bucket.',
    ],
    recommendation:
      'Build the S3 Inventory local index (Bucket settings → Local index), then re-run this report to see how much Standard data is actually older than the threshold.',
  };
}

/** What moving objects to the proposed storage class saves in a month. */
export function transitionSavingsUsd(
  objects: ObjectAggregate,
  region: string,
  { transitionTarget }: Pick<DetectionOptions, 'transitionTarget'>,
): number {
  // For Standard-IA this is the recurring saving alone. The one-time cost of the transition
  // requests is not taken off; the estimate below names it in its cost basis.
  return transitionTarget === 'STANDARD_IA'
    ? standardIaTransitionEstimate(objects, region).monthlySavingsUsd
    : intelligentTieringMonthlySavingsUsd(objects, region);
}

/**
 * Prices only the objects large enough for tiering, and words the cost basis to match the target
 * class. Only the Standard-IA way can bring warnings, which the caller appends to the evidence.
 */
function estimate(
  { standardOlderEligibleForTiering: eligible }: InventoryEvidence,
  region: string,
  options: DetectionOptions,
): { monthlyUsd: number; costBasis: string; warnings: string[] } {
  const monthlyUsd = transitionSavingsUsd(eligible, region, options);
  const size = formatBytesShort(eligible.bytes);
  if (options.transitionTarget !== 'STANDARD_IA') {
    const costBasis = `If the ${size} of objects ≥ 128 KB stay unread for 30+ days, Intelligent-Tiering bills them at the Infrequent Access tier instead of Standard, minus $0.0025 per 1,000 objects monitoring. Objects that are read stay at the Standard-equivalent rate, so treat this as the upper end.`;
    return { monthlyUsd, costBasis, warnings: [] };
  }
  const { transitionRequestCostUsd, breakEvenMonths, warnings } = standardIaTransitionEstimate(
    eligible,
    region,
  );
  // The break-even part is left out when there is no such month. A value of 3.26 reads ",
  // break-even 3.3 month(s)".
  const breakEven =
    breakEvenMonths === undefined ? '' : `, break-even ${breakEvenMonths.toFixed(1)} month(s)`;
  const costBasis = `${size} of objects ≥ 128 KB (smaller objects are not transitioned by default) × (Standard − Standard-IA list price). One-time transition requests ≈ ${usd(transitionRequestCostUsd)}${breakEven}. Retrieval fees apply if this data is read.`;
  return { monthlyUsd, costBasis, warnings };
}
