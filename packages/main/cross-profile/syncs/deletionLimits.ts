/*
 * Turns the deletions of a plan and the policy of its relationship into sentences that say what
 * stands in the way; an empty list means nothing does. The three checks do not depend on each
 * other, so one plan can get several reasons at once.
 */
import type {
  CrossProfileSyncDeletePolicy,
  CrossProfileSyncPlan,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { inThousands } from '../../text/inThousands.ts';

/** Why what a plan would delete is more than the user allows. */
export function findDeletionBlockers(
  { deleteObjects, destinationObjects }: Pick<CrossProfileSyncPlan, 'deleteObjects' | 'destinationObjects'>,
  { enabled, maxDeletesPerRun, maxDeletePercentage }: CrossProfileSyncDeletePolicy,
): string[] {
  // A plan without deletions passes even where they are not approved.
  if (deleteObjects === 0) return [];
  const blockers: string[] = [];
  if (!enabled) blockers.push('Mirror deletions are not approved for this relationship.');
  if (deleteObjects > maxDeletesPerRun) {
    const [count, most] = [deleteObjects, maxDeletesPerRun].map(inThousands);
    blockers.push(`The plan would delete ${count} objects, above the ${most} per-run limit.`);
  }
  // 5 of 40 objects are 12.5%, which a limit of 12.5 still allows.
  const percentage = (deleteObjects * 100) / destinationObjects;
  if (percentage > maxDeletePercentage) {
    const share = percentage.toFixed(1);
    blockers.push(
      `The plan would delete ${share}% of destination objects, above the ${maxDeletePercentage}% limit.`,
    );
  }
  return blockers;
}
