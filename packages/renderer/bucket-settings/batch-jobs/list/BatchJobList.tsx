import type { BatchJobSummary } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { BatchJobCard } from './BatchJobCard.tsx';
import { useJobChanges } from './useJobChanges.ts';

interface Props {
  region: string;
  jobs: readonly BatchJobSummary[];
  isReadOnly: boolean;
}

/** The jobs of a Region, in AWS's order. */
export function BatchJobList({ region, jobs, isReadOnly }: Props) {
  const { confirm, end, isChanging } = useJobChanges(region);
  return (
    <ul className="grid gap-2">
      {jobs.map((job) => (
        <BatchJobCard
          key={job.jobId}
          job={job}
          region={region}
          isHeld={isChanging || isReadOnly}
          onConfirm={() => confirm(job)}
          onEnd={() => end(job)}
        />
      ))}
    </ul>
  );
}
