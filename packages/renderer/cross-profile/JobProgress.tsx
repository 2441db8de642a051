/*
 * Draws a transfer's progress bar, whose length comes from the job's counts where a total is known
 * and from its state alone where none is.
 */
import { expectedObjects, isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type {
  CrossProfileJobState,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { Progress } from '../ui/index.ts';

const tones: Partial<Record<CrossProfileJobState, 'success' | 'danger'>> = {
  completed: 'success',
  'completed-with-errors': 'danger',
  failed: 'danger',
};

/** How far a transfer is. */
export function JobProgress({ job }: { job: CrossProfileTransferJob }) {
  const isGuess = isActiveJobState(job.status) && !job.totalObjects;
  return (
    <Progress
      value={percentOf(job)}
      variant={tones[job.status] ?? 'default'}
      aria-label="Progress"
      {...(isGuess && { indicatorClassName: 'animate-pulse' })}
    />
  );
}

function percentOf(job: CrossProfileTransferJob): number {
  const { status, processedObjects } = job;
  const total = expectedObjects(job);
  // 50 of 200 gives 25; the cap keeps the bar at 100 if more were processed than expected.
  if (total) return Math.min(100, (processedObjects / total) * 100);
  if (isActiveJobState(status)) return 35;
  // Also true of "completed-with-errors", which fills the bar without a total.
  return status.startsWith('completed') ? 100 : 0;
}
