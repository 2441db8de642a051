import type { CrossProfileSyncRun } from './syncRelationship.ts';
import type { CrossProfileJobState, CrossProfileTransferJob } from './transferJob.ts';

/** How a transfer or the run of a sync stands. */
export type AnyJobState = CrossProfileJobState | CrossProfileSyncRun['status'];

/** The states of a job that runs, or will do so by itself. */
export const activeJobStates: readonly AnyJobState[] = [
  'queued',
  'preflighting',
  'running',
  'pausing',
  'comparing',
  'syncing',
  'deleting',
  'canceling',
];
const done: readonly CrossProfileJobState[] = ['completed', 'completed-with-errors', 'failed', 'canceled'];

export function isActiveJobState(status: AnyJobState): boolean {
  return activeJobStates.includes(status);
}

/** Whether a job has ended. A failed one can still be resumed. */
export function isDoneJobState(status: CrossProfileJobState): boolean {
  return done.includes(status);
}

/** How many objects a job will have processed at its end, if that is known: of histories, each version counts. */
export function expectedObjects({ options, totalObjects }: CrossProfileTransferJob): number | undefined {
  return options.versionMode === 'all' ? undefined : totalObjects;
}
