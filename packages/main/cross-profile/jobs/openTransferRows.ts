import { activeJobStates, isDoneJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { Shell } from '@corvane/shell';
import { openMovedRecords } from '../../disk/movedRecords.ts';
import { StoreFile } from '../../disk/storeFile.ts';
import { JobRows } from '../../jobs/index.ts';
import { type FormerJob, splitFormerJob } from './formerJobs.ts';
import type { TransferFiles } from './transferFiles.ts';

/** Whether nothing of a job runs, waits, or lies half done at the destination. */
export function isFinished({ status, hasUnfinishedUploads }: CrossProfileTransferJob): boolean {
  return isDoneJobState(status) && !hasUnfinishedUploads;
}

/** What is said of a job that a sign-out or the end of the program has stopped. */
export const stoppedByEnd = 'Stopped before finishing. Resume it to go on where it was.';

/** What is said of a job whose run has ended with the program, and could not say so itself. */
const leftBehind = 'The app closed before this transfer finished. Review and resume it.';

/** The transfers as they are stored. */
export function openTransferRows(
  shell: Pick<Shell, 'records' | 'settings'>,
  filesOf: (job: CrossProfileTransferJob) => TransferFiles,
): JobRows<CrossProfileTransferJob> {
  const file = new StoreFile<{ jobs?: FormerJob[] }>(shell, 'cross-profile-transfer-jobs-v1', {});
  const openRecords = openMovedRecords<FormerJob, { jobs?: FormerJob[] }>(shell, 'cross-profile-transfers', {
    getStore: () => file.store,
    key: 'jobs',
  });
  return new JobRows<CrossProfileTransferJob>({
    open() {
      const records = openRecords();
      const former = records.list().filter(({ checkpoint }) => checkpoint);
      records.save(former.map((job) => splitFormerJob(job, filesOf(job))));
      return records;
    },
    leftBehind: { statuses: activeJobStates, error: leftBehind },
    mostRows: 250,
    isFinished,
    removeFiles: (job) => filesOf(job).remove(),
  });
}
