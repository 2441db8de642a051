import type {
  CrossProfileSyncDeletePolicy,
  CrossProfileSyncPlan,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';

const mostNames = 5;

/** How much a mirror may delete, as in "A run deletes at most 1,000 objects and 20% of the destination." */
export function describeDeletionLimits(policy: Partial<CrossProfileSyncDeletePolicy>): string {
  const { enabled, maxDeletesPerRun = 0, maxDeletePercentage = 0 } = policy;
  if (!enabled) return 'Deletions are not approved.';
  const count = pluralizeCount(maxDeletesPerRun, 'object');
  return `A run deletes at most ${count} and ${maxDeletePercentage}% of the destination.`;
}

/** As in "To be deleted: 12 of 340 destination objects (3.5%)". */
export function describeDeletions(plan: CrossProfileSyncPlan): string {
  const whole = pluralizeCount(plan.destinationObjects, 'destination object');
  return `To be deleted: ${formatCount(plan.deleteObjects)} of ${whole} (${shareOf(plan)})`;
}

/** As in "That is 3.5% of the destination: “a.jpg”, “b.jpg” and 10 more." */
export function nameDeletions(plan: CrossProfileSyncPlan): string {
  const names = plan.sample
    .filter(({ action }) => action === 'delete')
    .slice(0, mostNames)
    .map(({ relativeKey }) => `“${visibleName(relativeKey)}”`);
  const others = plan.deleteObjects - names.length;
  const more = others > 0 ? ` and ${formatCount(others)} more` : '';
  return `That is ${shareOf(plan)} of the destination: ${names.join(', ')}${more}.`;
}

function shareOf({ deleteObjects, destinationObjects }: CrossProfileSyncPlan): string {
  return `${((deleteObjects * 100) / destinationObjects).toFixed(1)}%`;
}
