import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatJobBytes } from '../formatJobBytes.ts';
import { JobProgress } from '../JobProgress.tsx';
import { useTransferJobs, useTransferNews } from '../useTransferJobs.ts';

/** How far the transfer is that copies for a run at the moment: the run itself counts it only when it has ended. */
export function BatchProgress({ jobId }: { jobId: string }) {
  useTransferNews();
  const job = useTransferJobs().data?.find(({ id }) => id === jobId);
  if (!job || !isActiveJobState(job.status)) return null;
  const { processedObjects, totalObjects, transferredBytes } = job;
  return (
    <div className="grid gap-1.5">
      <JobProgress job={job} />
      <p className="text-muted text-xs tabular-nums">
        This batch: {formatCount(processedObjects)}
        {totalObjects !== undefined && ` of ${formatCount(totalObjects)}`} processed ·{' '}
        {formatJobBytes(transferredBytes)} transferred
      </p>
    </div>
  );
}
