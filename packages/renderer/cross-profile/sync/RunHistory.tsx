/*
 * Lists the runs of all relationships as cards and lets the user read them again. JobList gets the
 * whole reading of the runs, while the relationships are read here just so that Refresh can renew
 * them too.
 */
import { History } from 'lucide-react';
import { Button } from '../../ui/index.ts';
import { JobList } from '../JobList.tsx';
import { RunCard } from './RunCard.tsx';
import { useRelationships, useSyncRuns } from './useSyncs.ts';

/** The runs of all relationships. */
export function RunHistory() {
  const relationships = useRelationships();
  const runs = useSyncRuns();
  return (
    <JobList
      title="Run history"
      description="Comparison, child transfer batches, deletion counts, failures, and guardrail decisions persist across restarts."
      label="Runs"
      reading={runs}
      emptyTitle="No sync runs yet."
      emptyIcon={<History />}
      actions={
        <Button
          variant="outline"
          size="sm"
          onClick={() => {
            // Both readings are renewed side by side, and neither promise is awaited.
            void runs.refetch();
            void relationships.refetch();
          }}
        >
          Refresh
        </Button>
      }
    >
      {(run) => <RunCard key={run.id} run={run} />}
    </JobList>
  );
}
