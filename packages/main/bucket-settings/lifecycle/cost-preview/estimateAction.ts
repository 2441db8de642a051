/*
 * Turns sums over matching objects into monthly costs, savings and request fees for one lifecycle
 * action. Stored bytes are priced by the class they are in, and for a transition again by the
 * target class, with small objects counted at its minimum size. The prices are those of US East,
 * so each dollar figure is scaled by the multiplier.
 */
import type { LifecycleCostAction } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { LifecycleCandidateAggregate } from './lifecycleCandidates.ts';
import {
  GIB,
  MINIMUM_DURATION_DAYS,
  STORAGE_GB_MONTH_US_EAST,
  TRANSITION_PER_1000_US_EAST,
} from './prices.ts';

type Estimate = Omit<LifecycleCostAction, 'ruleId' | 'action' | 'afterDays'>;

/** What it costs and saves to move objects to another storage class. */
export function estimateTransition(
  target: string,
  objects: LifecycleCandidateAggregate,
  multiplier: number,
): Estimate {
  // For 1000 objects of 1 MiB that go from STANDARD to GLACIER, 0.9765625 GiB cost 0.02246 before
  // and 0.00352 after. The requests cost 0.03, which the savings of 0.01895 a month earn back in
  // about 1.58 months.
  const before = sourceMonthly(objects) * multiplier;
  const after = targetMonthly(target, objects) * multiplier;
  const savings = before - after;
  const requests = (objects.objectCount / 1000) * (TRANSITION_PER_1000_US_EAST.get(target) ?? 0) * multiplier;
  const minimumDays = MINIMUM_DURATION_DAYS.get(target);
  const warnings: string[] = [];
  // Such a target is priced at 0, so the savings look like the whole present cost. The warning has
  // to go with these figures.
  if (!STORAGE_GB_MONTH_US_EAST.has(target)) {
    warnings.push(`No verified storage rate is bundled for ${target}.`);
  }
  if (!objects.objectCount) {
    warnings.push('No indexed objects are currently old enough to match this action.');
  }
  // Savings can be zero or negative, and then the requests are never earned back, which null says.
  // The exposure is the new monthly cost over the minimum days, with 30 days to a month:
  // 0.003515625 for 90 days gives 0.010546875. A class without a minimum gives 0.
  return {
    targetStorageClass: target,
    objectCount: objects.objectCount,
    sourceBytes: objects.bytes,
    transitionRequestCostUsd: requests,
    monthlyStorageBeforeUsd: before,
    monthlyStorageAfterUsd: after,
    monthlySavingsUsd: savings,
    breakEvenMonths: savings > 0 ? requests / savings : null,
    minimumStorageDurationDays: minimumDays,
    maximumEarlyDeletionExposureUsd: (after * (minimumDays ?? 0)) / 30,
    warnings,
  };
}

/** What it saves to delete objects. */
export function estimateExpiration(objects: LifecycleCandidateAggregate, multiplier: number): Estimate {
  const before = sourceMonthly(objects) * multiplier;
  return {
    objectCount: objects.objectCount,
    sourceBytes: objects.bytes,
    transitionRequestCostUsd: 0,
    monthlyStorageBeforeUsd: before,
    monthlyStorageAfterUsd: 0,
    monthlySavingsUsd: before,
    breakEvenMonths: 0,
    warnings: [],
  };
}

/**
 * Objects in a class without a known price count as STANDARD, so that they do not seem free.
 */
function sourceMonthly({ byStorageClass }: LifecycleCandidateAggregate): number {
  const standard = STORAGE_GB_MONTH_US_EAST.get('STANDARD')!;
  return byStorageClass.reduce(
    (sum, { storageClass, bytes }) =>
      sum + (bytes / GIB) * (STORAGE_GB_MONTH_US_EAST.get(storageClass) ?? standard),
    0,
  );
}

function targetMonthly(target: string, objects: LifecycleCandidateAggregate): number {
  return (billedBytes(target, objects) / GIB) * (STORAGE_GB_MONTH_US_EAST.get(target) ?? 0);
}

/** Cold classes bill small objects as larger ones. */
function billedBytes(target: string, objects: LifecycleCandidateAggregate): number {
  // 10,000 objects of 1 KiB are billed as 1.2207 GiB here instead of 0.0095, so moving them to
  // STANDARD_IA costs more than leaving them.
  if (['STANDARD_IA', 'ONEZONE_IA', 'GLACIER_IR'].includes(target)) return objects.billedBytes128K;
  if (['GLACIER', 'DEEP_ARCHIVE'].includes(target)) return objects.billedBytes40K;
  return objects.bytes;
}
