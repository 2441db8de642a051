import type {
  CrossProfileSyncDeletePolicy,
  CrossProfileSyncPlan,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { formatCount, pluralizeCount } from '../../formatNumbers.ts';

const mostNames = 5;

/** How much a mirror may delete, as in "A run deletes at most 1,000 objects and 20% of the destination." */
export function describeDeletionLimits(policy: Partial<CrossProfileSyncDeletePolicy>): string {
  const { enabled, maxDeletesPerRun = 0, maxDeletePercentage = 0 } = policy;
  if (!enabled) return 'Deletions are not approved.';
  const count = pluralizeCount(maxDeletesPerRun, 'object');
  return `A run deletes at most ${count} and ${maxDeletePercentage}% of the destination.`;
}

/** As in "To be deleted: 12 of 340 destination objects (3.5%)". */
export function describeDeletions({ deleteObjects, destinationObjects }: CrossProfileSyncPlan): string {
  const share = ((deleteObjects * 100) / destinationObjects).toFixed(1);
  return `To be deleted: ${formatCount(deleteObjects)} of ${pluralizeCount(destinationObjects, 'destination object')} (${share}%)`;
}

/** Some of what would be deleted, by name. */
export function nameDeletions({ deleteObjects, sample }: CrossProfileSyncPlan): string {
  const names = sample
    .filter(({ action }) => action === 'delete')
    .slice(0, mostNames)
    .map(({ relativeKey }) => `“${visibleName(relativeKey)}”`);
  const others = deleteObjects - names.length;
  return `${names.join(', ')}${others > 0 ? ` and ${formatCount(others)} more` : ''}`;
}
