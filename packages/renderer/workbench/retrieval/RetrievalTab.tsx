import { RegionSelect, useEffectiveRegion } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { IngestionMonitor } from './knowledge-bases/IngestionMonitor.tsx';
import { VectorPanels } from './vectors/VectorPanels.tsx';

/** Vectors and knowledge bases, to look at and to ask. */
export function RetrievalTab() {
  const selectedRegion = useEffectiveRegion() || 'us-east-1';
  const [chosenRegion, choose] = useKeptEdits<string>('region of AI retrieval');
  const region = chosenRegion ?? selectedRegion;
  return (
    <>
      <div className="flex justify-end">
        <RegionSelect
          label="Region of the vectors and knowledge bases"
          title="Vectors and knowledge bases are in a Region of their own, not in that of a bucket"
          region={region}
          onChange={choose}
        />
      </div>
      <VectorPanels key={`vectors ${region}`} region={region} />
      <IngestionMonitor key={`bases ${region}`} region={region} />
    </>
  );
}
