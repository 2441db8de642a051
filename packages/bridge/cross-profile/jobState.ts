import type { CrossProfileJobState } from './transferJob.ts';

const active: readonly CrossProfileJobState[] = ['queued', 'preflighting', 'running', 'pausing', 'canceling'];
const done: readonly CrossProfileJobState[] = ['completed', 'completed-with-errors', 'failed', 'canceled'];

/** Whether a job runs, or will do so by itself. */
export function isActiveJobState(status: CrossProfileJobState): boolean {
  return active.includes(status);
}

/** Whether a job has ended. A failed one can still be resumed. */
export function isDoneJobState(status: CrossProfileJobState): boolean {
  return done.includes(status);
}
