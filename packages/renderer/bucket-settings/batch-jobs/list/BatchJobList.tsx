/*
 * Draws the first part of the jobs as cards and lengthens it with each press of the button below.
 * The cards share one useJobChanges, so while one job is being changed the buttons of the others
 * are held as well.
 */
import type { BatchJobSummary } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { useState } from 'react';
import { formatCount } from '../../../text/formatNumbers.ts';
import { Button } from '../../../ui/index.ts';
import { BatchJobCard } from './BatchJobCard.tsx';
import { useJobChanges } from './useJobChanges.ts';

/** AWS keeps jobs for months: thousands would hold up the window. */
const drawnAtOnce = 100;

interface Props {
  region: string;
  jobs: readonly BatchJobSummary[];
  isReadOnly: boolean;
}

/** The jobs of a Region, in AWS's order. */
export function BatchJobList({ region, jobs, isReadOnly }: Props) {
  const { confirm, end, isChanging } = useJobChanges(region);
  const [most, setMost] = useState(drawnAtOnce);
  // With 250 jobs this is 150, then 50, then -50, at which point the button goes. The last press
  // may overshoot, since slice stops at the end of the list.
  const hidden = jobs.length - most;
  return (
    <>
      <ul className="grid gap-2">
        {jobs.slice(0, most).map((job) => (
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
      {hidden > 0 && (
        <Button variant="outline" className="justify-self-center" onClick={() => setMost(most + drawnAtOnce)}>
          Show more ({formatCount(hidden)})
        </Button>
      )}
    </>
  );
}
