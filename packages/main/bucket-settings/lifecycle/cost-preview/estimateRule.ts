import type { LifecycleCostAction, LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { estimateExpiration, estimateTransition } from './estimateAction.ts';
import type { LifecycleCandidateQuery, LifecycleCandidates } from './lifecycleCandidates.ts';
import { actionsOf, filterFor } from './ruleActions.ts';

interface IndexedBucket {
  bucket: string;
  provider: LifecycleCandidates;
  /** What prices are multiplied by. */
  multiplier: number;
}

export const TAGS_UNKNOWN =
  "Inventory object tags are unavailable; counts include objects that may not match the rule's tag filter.";

/** S3 moves an object only to a class that stands behind its own. */
const TRANSITION_ORDER = [
  'STANDARD',
  'STANDARD_IA',
  'INTELLIGENT_TIERING',
  'ONEZONE_IA',
  'GLACIER_IR',
  'GLACIER',
  'DEEP_ARCHIVE',
];

/** What each action of a rule would cost and save. */
export async function estimateRule(
  rule: LifecycleRule,
  ruleId: string,
  { bucket, provider, multiplier }: IndexedBucket,
): Promise<LifecycleCostAction[]> {
  const { hasTags, ...scope } = filterFor(rule);
  const estimates: LifecycleCostAction[] = [];
  // One after another, so that the index can answer others in between.
  for (const { action, afterDays, targetStorageClass } of actionsOf(rule)) {
    const query: LifecycleCandidateQuery = {
      bucket,
      ...scope,
      exceptStorageClasses: targetStorageClass ? classesFrom(targetStorageClass) : [],
      olderThanDays: afterDays,
      versions: action.startsWith('noncurrent-') ? 'noncurrent' : 'current',
    };
    const gap = provider.findGap(query);
    if (gap) {
      estimates.push({ ruleId, action, afterDays, targetStorageClass, warnings: [gap] });
      continue;
    }
    const objects = await provider.aggregate(query);
    const { warnings, ...estimate } = targetStorageClass
      ? estimateTransition(targetStorageClass, objects, multiplier)
      : estimateExpiration(objects, multiplier);
    estimates.push({
      ruleId,
      action,
      afterDays,
      ...estimate,
      warnings: hasTags ? [TAGS_UNKNOWN, ...warnings] : warnings,
    });
  }
  const daysAfterInitiation = rule.abortIncompleteMultipartUpload?.daysAfterInitiation;
  if (daysAfterInitiation) {
    estimates.push({
      ruleId,
      action: 'abort-multipart',
      afterDays: daysAfterInitiation,
      warnings: [
        'Incomplete multipart size is not included in S3 Inventory; use Multipart Insights for its exact current storage estimate.',
      ],
    });
  }
  return estimates;
}

/** A class and those behind it, whose objects do not move there any more. */
function classesFrom(target: string): string[] {
  const place = TRANSITION_ORDER.indexOf(target);
  return place < 0 ? [target] : TRANSITION_ORDER.slice(place);
}
