import { useQueryClient } from '@tanstack/react-query';
import { RefreshCw } from 'lucide-react';
import { RegionSelect, useEffectiveRegion } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { Button } from '../../ui/index.ts';
import { IngestionMonitor } from './knowledge-bases/IngestionMonitor.tsx';
import { VectorPanels } from './vectors/VectorPanels.tsx';

/** Vectors and knowledge bases, to look at and to ask. */
export function RetrievalTab() {
  const selectedRegion = useEffectiveRegion() || 'us-east-1';
  const [chosenRegion, choose] = useKeptEdits<string>('region of AI retrieval');
  const region = chosenRegion ?? selectedRegion;
  const queryClient = useQueryClient();
  const refreshing = useSingleFlight(() => queryClient.invalidateQueries({ queryKey: ['retrieval'] }));
  return (
    <>
      <div className="flex justify-end gap-2">
        <RegionSelect
          label="Region of the vectors and knowledge bases"
          title="Vectors and knowledge bases are in a Region of their own, not in that of a bucket"
          region={region}
          onChange={choose}
        />
        <Button variant="outline" size="sm" loading={refreshing.isPending} onClick={refreshing.run}>
          <RefreshCw aria-hidden />
          Refresh
        </Button>
      </div>
      <VectorPanels key={`vectors ${region}`} region={region} />
      <IngestionMonitor key={`bases ${region}`} region={region} />
    </>
  );
}
