/*
 * Lists the transfer jobs and offers to read them again or to clear the finished ones. The jobs
 * come from one query whose whole state is handed to the list, which calls back here for the card
 * of a job. Clearing goes through the same change hook and query key as the actions on a single
 * job.
 */
import { isDoneJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { ArrowRightLeft } from 'lucide-react';
import { Button } from '../../ui/index.ts';
import { JobList } from '../JobList.tsx';
import { useJobChange } from '../useJobChange.ts';
import { transferJobsKey, useTransferJobs } from '../useTransferJobs.ts';
import { TransferJobCard } from './TransferJobCard.tsx';

/** All transfers between saved profiles, with what can be done about them. */
export function TransferCenter() {
  const reading = useTransferJobs();
  // This pending state belongs to clearing alone; each card's buttons have their own.
  const { run, isPending } = useJobChange(transferJobsKey);
  // Clearing is disabled until the jobs have been read, as missing data counts as no finished job,
  // and while an earlier clearing is pending. One done job is enough to enable it.
  return (
    <JobList
      title="Transfer Center"
      description="Jobs persist across restarts. Interrupted jobs wait for review before resuming."
      label="Transfers"
      reading={reading}
      emptyTitle="No cross-profile transfers yet."
      emptyIcon={<ArrowRightLeft />}
      actions={
        <>
          <Button variant="outline" size="sm" onClick={() => reading.refetch()}>
            Refresh
          </Button>
          <Button
            variant="outline"
            size="sm"
            disabled={isPending || !reading.data?.some(({ status }) => isDoneJobState(status))}
            onClick={() => run(api.crossProfileTransferClearFinished, 'Transfer action failed')}
          >
            Clear finished
          </Button>
        </>
      }
    >
      {(job) => <TransferJobCard key={job.id} job={job} />}
    </JobList>
  );
}
