/*
 * Draws the buttons for what can be done with one job in its present state. A table pairs each
 * action's name with a test on the job and the call that sends its id to the main process. The
 * component filters the table by the job and sends a click through one shared change hook, so a
 * pending action disables the other buttons of that job too.
 */
import { isActiveJobState, isDoneJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { Button } from '../../ui/index.ts';
import { useJobChange } from '../useJobChange.ts';
import { transferJobsKey } from '../useTransferJobs.ts';

interface JobAction {
  name: string;
  isOffered: (job: CrossProfileTransferJob) => boolean;
  send: (id: string) => Promise<unknown>;
}

const actions: JobAction[] = [
  {
    name: 'Pause',
    isOffered: ({ status }) => ['running', 'queued', 'preflighting'].includes(status),
    send: (id) => api.crossProfileTransferPause(id),
  },
  {
    name: 'Resume',
    isOffered: ({ status }) => ['paused', 'interrupted', 'failed'].includes(status),
    send: (id) => api.crossProfileTransferResume(id),
  },
  {
    name: 'Retry failures',
    // Can stand beside Resume: a failed job with 3 failed objects gets both, while one with 0
    // failed objects gets Resume alone.
    isOffered: ({ status, failedObjects }) => failedObjects > 0 && !isActiveJobState(status),
    send: (id) => api.crossProfileTransferRetryFailures(id),
  },
  {
    name: 'Cancel',
    // A job that is done still offers this while it has unfinished uploads; a missing flag counts
    // as none. While canceling, it is withheld so that the request is not sent twice.
    isOffered: ({ status, hasUnfinishedUploads = false }) =>
      status !== 'canceling' && (!isDoneJobState(status) || hasUnfinishedUploads),
    send: (id) => api.crossProfileTransferCancel(id),
  },
];

/** What can be done with a job now. */
export function JobActions({ job, title }: { job: CrossProfileTransferJob; title: string }) {
  const { run, isPending } = useJobChange(transferJobsKey);
  return actions
    .filter(({ isOffered }) => isOffered(job))
    .map(({ name, send }) => (
      <Button
        key={name}
        variant="outline"
        size="sm"
        aria-label={`${name}: ${title}`}
        disabled={isPending}
        onClick={({ currentTarget }) => {
          // The clicked button is about to be disabled and may vanish with the job's next state,
          // which would drop the keyboard focus. The list item around it takes the focus first.
          currentTarget.closest('li')?.focus();
          void run(() => send(job.id), 'Transfer action failed');
        }}
      >
        {name}
      </Button>
    ));
}
