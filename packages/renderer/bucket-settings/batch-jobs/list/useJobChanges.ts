/*
 * Pairs each of the two status changes with a question that has to be answered first. Both runs
 * take a job, wait for the answer, send the update and return the words of the notice, and they
 * share one update function and one refusal text.
 */
import type { BatchJobSummary } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { pluralizeCount } from '../../../text/formatNumbers.ts';
import { askToConfirm } from '../../../ui/index.ts';
import { useSettingChange } from '../../setting/useSettingChange.ts';
import { nameOfOperation } from '../batchOperations.ts';
import { useUpdateBatchJobStatus } from '../useBatchJobs.ts';

/** Lets a job of the Region begin, or ends one. Each may be a colleague's, and so is asked about first. */
export function useJobChanges(region: string) {
  const update = useUpdateBatchJobStatus();
  const refusal = { title: 'Failed', permission: 's3:UpdateJobStatus' };
  const confirming = useSettingChange(async (job: BatchJobSummary) => {
    // A "no" ends the run before any request is sent, and returns undefined in place of a notice.
    if (!(await askToBegin(job))) return undefined;
    await update({ region, jobId: job.jobId, requestedJobStatus: 'Ready' });
    return { title: 'Confirmed', message: `Job ${job.jobId.slice(0, 8)}... confirmed` };
  }, refusal);
  const ending = useSettingChange(async (job: BatchJobSummary) => {
    if (!(await askToEnd(job))) return undefined;
    await update({
      region,
      jobId: job.jobId,
      requestedJobStatus: 'Cancelled',
      statusUpdateReason: 'Cancelled from Corvane',
    });
    return { title: 'Cancelled', message: `Job ${job.jobId.slice(0, 8)}... cancelled` };
  }, refusal);
  // Joined into one flag, so that a job being confirmed also holds the buttons for ending, and the
  // other way round.
  return {
    confirm: confirming.run,
    end: ending.run,
    isChanging: confirming.isPending || ending.isPending,
  };
}

function askToBegin(job: BatchJobSummary): Promise<boolean> {
  const count = job.progressSummary?.totalNumberOfTasks;
  // A total of 0 is treated like a missing one: the question then speaks of the whole manifest
  // instead of "0 objects".
  const objects = count ? pluralizeCount(count, 'object') : 'every object of its manifest';
  return askToConfirm({
    title: 'Let this job begin?',
    message: `S3 then works on ${objects}, and AWS bills that. What it has changed stays changed, also when the job is ended early.`,
    details: describe(job),
    confirmLabel: 'Begin job',
  });
}

function askToEnd(job: BatchJobSummary): Promise<boolean> {
  return askToConfirm({
    title: 'End this job?',
    message: 'What it has done so far stays done. It cannot be started again.',
    details: describe(job),
    confirmLabel: 'End job',
  });
}

function describe({ jobId, operation, description }: BatchJobSummary): string {
  // Leaves out a missing operation or an empty description, so no blank line appears. The full id
  // comes last.
  return [operation && nameOfOperation(operation), description, jobId].filter(Boolean).join('\n');
}
