/*
 * Maps each job to a row: its status picks a group and the basic buttons from a table, and what
 * the job left behind may add more.
 */
import { expectedObjects, isDoneJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type {
  CrossProfileJobState,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { nameProfiles } from '../../../cross-profile/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { betweenPlaces, type Standing, s3Uri, type TransferAction, type TransferRow } from './transferRow.ts';

const running = { group: 'active', actions: ['pause', 'cancel'] } as const;
/**
 * Still counted as active, but without buttons, as a pause or cancel is already under way.
 */
const ending = { group: 'active', actions: [] } as const;
const waiting = { group: 'paused', actions: ['resume', 'cancel'] } as const;
const finished = { group: 'done', actions: [] } as const;

/**
 * Typed as a full record, so a new job state does not compile until it has a standing here.
 * Retrying failed objects is not listed, as it depends on the job's counts as well.
 */
const standings: Record<CrossProfileJobState, Omit<Standing, 'statusLabel'>> = {
  queued: running,
  preflighting: running,
  running,
  pausing: ending,
  canceling: ending,
  paused: waiting,
  interrupted: waiting,
  'completed-with-errors': { group: 'attention', actions: [] },
  failed: { group: 'attention', actions: ['resume'] },
  completed: finished,
  canceled: finished,
};

const verbs = { copy: 'Copy', move: 'Move', 'migrate-bucket': 'Migrate' };

/** The copies and moves between two saved profiles. */
export function crossBucketTransferRows(jobs: readonly CrossProfileTransferJob[]): TransferRow[] {
  return jobs.map((job) => {
    const { id, status, source, destination, failedObjects } = job;
    // A status the table does not know counts as done and offers no basic action.
    const { group, actions } = standings[status] ?? finished;
    const from = s3Uri(source.bucket, source.prefix);
    // A single object's key goes before the prefix, so such a job shows the exact target.
    const to = s3Uri(destination.bucket, destination.objectKey ?? destination.prefix);
    const chosen = job.totalObjects === undefined ? '' : 'Selected objects only · ';
    // Shown only when the job has no error text of its own.
    const failures = failedObjects > 0 ? `${formatCount(failedObjects)} object(s) failed` : undefined;
    return {
      id: `cross:${id}`,
      sourceId: id,
      kind: 'cross-bucket',
      ...betweenPlaces(verbs[job.operation] ?? 'Copy', from, to),
      detail: job.currentKey,
      status,
      statusLabel: status.charAt(0).toUpperCase() + status.slice(1).replaceAll('-', ' '),
      group,
      actions: [...actions, ...actionsAtItsEnd(job)],
      transferredBytes: job.transferredBytes,
      objectsDone: job.processedObjects,
      objectsTotal: expectedObjects(job),
      error: job.error || failures,
      failedCount: failedObjects || undefined,
      note: chosen + nameProfiles(job),
      updatedAt: job.updatedAt,
    };
  });
}

/** What a job that no longer runs offers for what it has left behind. */
function actionsAtItsEnd({ status, failedObjects, hasUnfinishedUploads }: CrossProfileTransferJob) {
  const actions: TransferAction[] = [];
  // A failed job with 3 failed objects offers both resume, from the table, and retry-failures.
  // With none failed, only resume is left.
  if (status === 'completed-with-errors' || (status === 'failed' && failedObjects > 0))
    actions.push('retry-failures');
  // Running and waiting jobs have cancel from the table, so it is added only for ended ones, where
  // unfinished uploads remain to be dealt with.
  if (hasUnfinishedUploads && isDoneJobState(status)) actions.push('cancel');
  return actions;
}
