import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { Shell } from '@corvane/shell';
import { JobRows } from '../../jobs/index.ts';

const finished: readonly string[] = ['completed', 'completed-with-errors', 'failed', 'canceled'];

/** Whether nothing of a job runs, waits, or lies half done at the destination. */
export function isFinished({ status, hasUnfinishedUploads }: CrossProfileTransferJob): boolean {
  return finished.includes(status) && !hasUnfinishedUploads;
}

/** What is said of a job whose run has ended with the program. */
export const leftBehind = 'The app closed before this transfer finished. Review and resume it.';

/** The transfers as they are stored. `removeFiles` removes what is kept beside the row of one. */
export function openTransferRows(
  shell: Pick<Shell, 'records'>,
  removeFiles: (job: CrossProfileTransferJob) => void,
): JobRows<CrossProfileTransferJob> {
  return new JobRows({
    open: () => shell.records<CrossProfileTransferJob>('cross-profile-transfers'),
    leftBehind: {
      statuses: ['queued', 'preflighting', 'running', 'pausing', 'canceling'],
      error: leftBehind,
    },
    mostRows: 250,
    isFinished,
    removeFiles,
  });
}
