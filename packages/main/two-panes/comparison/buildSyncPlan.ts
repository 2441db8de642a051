/*
 * Turns compared rows into the actions of a sync by looking up each row's status and the mode in a
 * fixed table. Matching rows yield no action, whereas skipped ones stay in the plan with their
 * reason.
 */
import type { SyncAction, SyncMode, SyncRow, SyncStatus } from '@corvane/bridge/two-panes/localSync.ts';

type Step = Pick<SyncAction, 'type' | 'reason'>;

const bring = (reason: string): Record<SyncMode, Step> => ({
  update: { type: 'copy', reason },
  mirror: { type: 'copy', reason },
});

const overwrite: Step = { type: 'copy', reason: 'authoritative source differs' };

const steps: Record<Exclude<SyncStatus, 'match'>, Record<SyncMode, Step>> = {
  'source-only': bring('source-only'),
  'source-newer': bring('source-newer'),
  'target-only': {
    update: { type: 'skip', reason: 'update preserves target-only files' },
    mirror: { type: 'delete', reason: 'not present in authoritative source' },
  },
  'target-newer': { update: { type: 'skip', reason: 'target is newer' }, mirror: overwrite },
  different: {
    update: { type: 'skip', reason: 'conflict requires mirror or manual review' },
    mirror: overwrite,
  },
};

/** What is to be done so that the target gets what it lacks, or becomes equal to the source. */
export function buildSyncPlan(rows: readonly SyncRow[], mode: SyncMode): SyncAction[] {
  return rows.flatMap(({ relativePath, status, source, target }) => {
    if (status === 'match') return [];
    const step = steps[status][mode];
    // A copy counts the source's bytes, a delete or skip the target's. A target-only file of 3
    // bytes thus gives 3 in both modes; a side that is absent gives 0.
    const { size = 0 } = (step.type === 'copy' ? source : target) ?? {};
    return [{ ...step, relativePath, size }];
  });
}
