/*
 * Builds the cost plan for a bucket's lifecycle rules from what its local index knows. Without an
 * index it stops early with a plan that only says why. Otherwise estimateRule works through the
 * enabled rules in turn, and the warnings on the resulting actions decide whether the plan counts
 * as complete.
 */
import type {
  LifecycleCostAction,
  LifecycleCostPlan,
  LifecycleRule,
} from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { estimateRule, TAGS_UNKNOWN } from './estimateRule.ts';
import type { LifecycleIndex } from './lifecycleCandidates.ts';
import { PRICE_CAPTURE_DATE } from './prices.ts';

interface LifecycleCostQuestion {
  bucket: string;
  rules: readonly LifecycleRule[];
  /** Nothing while the bucket is not in the local index. */
  index?: LifecycleIndex | undefined;
  /** How many times the prices of US East (N. Virginia) the bucket's Region costs. */
  regionalMultiplier?: number | undefined;
}

const ESTIMATE_ONLY =
  'Planning estimate only: taxes, credits, private pricing, retrieval, KMS, replication, and future access patterns are excluded.';

/** What lifecycle rules would cost and save with the objects that the bucket's local index knows. */
export async function simulateLifecycleCosts(question: LifecycleCostQuestion): Promise<LifecycleCostPlan> {
  const { bucket, rules, index, regionalMultiplier = 1 } = question;
  // Made anew for each call, because warnings are pushed into it below.
  const plan = { warnings: [ESTIMATE_ONLY], priceCapturedAt: PRICE_CAPTURE_DATE };
  if (!index) {
    plan.warnings.push(
      "Build or refresh the bucket's S3 Inventory Local Index to calculate object-level lifecycle impact.",
    );
    return { ...plan, source: 'unavailable', complete: false, actions: [] };
  }
  const { inventory, provider } = index;
  // Zero, a negative number and NaN all fall back to 1, the prices of US East.
  const multiplier = regionalMultiplier > 0 ? regionalMultiplier : 1;
  const actions: LifecycleCostAction[] = [];
  for (const [place, rule] of rules.entries()) {
    if (rule.status === 'Disabled') continue;
    // The place counts disabled rules too, so that "Rule 2" is the second in the user's own list.
    const ruleId = rule.id || `Rule ${place + 1}`;
    actions.push(...(await estimateRule(rule, ruleId, { bucket, provider, multiplier })));
  }
  // Looks for the very text that estimateRule adds, so both must use the same constant.
  const hasTags = actions.some(({ warnings }) => warnings.includes(TAGS_UNKNOWN));
  // An estimate without a count is one that the index could not answer. Aborts never have a count
  // and would otherwise make every plan with one incomplete.
  const hasGaps = actions.some(
    ({ action, objectCount }) => action !== 'abort-multipart' && objectCount === undefined,
  );
  if (hasTags) {
    plan.warnings.push(
      'At least one rule uses tags, so matching counts are an upper bound until tag-aware S3 Metadata is available.',
    );
  }
  // Compared with undefined, so that a time of 0 would still give a date.
  const { completedAt, objectCount, totalBytes } = inventory;
  return {
    ...plan,
    source: 'inventory',
    inventoryAsOf: completedAt === undefined ? undefined : new Date(completedAt).toISOString(),
    indexedObjects: objectCount,
    indexedBytes: totalBytes,
    complete: !hasTags && !hasGaps,
    actions,
  };
}
