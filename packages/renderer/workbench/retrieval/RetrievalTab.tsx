/*
 * Lays out the vector panels, the form that makes a knowledge base of a folder, and the ingestion
 * monitor, all for one Region. When the form has made something, its address comes back here, sets
 * the Region and goes to the other two panels as `first`. Their keys hold the Region and the job,
 * so a change of either mounts them afresh.
 */
import type { IngestionAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { useQueryClient } from '@tanstack/react-query';
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { RegionSelect, useEffectiveRegion } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { Button } from '../../ui/index.ts';
import type { BuildTabProps } from '../../window/index.ts';
import { IngestionMonitor } from './knowledge-bases/IngestionMonitor.tsx';
import { PrefixKnowledgeBase } from './knowledge-bases/PrefixKnowledgeBase.tsx';
import { VectorPanels } from './vectors/VectorPanels.tsx';

/** Vectors and knowledge bases, to make, to look at and to ask. */
export function RetrievalTab({
  selectedBucket,
  currentPath = '',
}: Partial<Pick<BuildTabProps, 'selectedBucket' | 'currentPath'>>) {
  const selectedRegion = useEffectiveRegion() || 'us-east-1';
  const [chosenRegion, choose] = useKeptEdits<string>('region of AI retrieval');
  const region = chosenRegion ?? selectedRegion;
  /** What was made of a folder last. The other panels show it then. */
  const [made, setMade] = useState<IngestionAddress>();
  // What was made counts only in its own Region: after a switch elsewhere the panels get
  // `undefined`, and on return they get it again.
  const first = made?.region === region ? made : undefined;
  const queryClient = useQueryClient();
  // Keys match by their beginning, so this reaches the queries whose key starts with `retrieval`.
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
      <VectorPanels key={`vectors ${region} ${first?.ingestionJobId}`} region={region} first={first} />
      <PrefixKnowledgeBase
        key={made?.ingestionJobId}
        region={region}
        folder={selectedBucket ? `s3://${selectedBucket}/${currentPath}` : ''}
        onMade={(ingestion) => {
          // Both are set in one handler and so in one render; without the Region, `first` could
          // stay undefined.
          choose(ingestion.region);
          setMade(ingestion);
        }}
      />
      <IngestionMonitor key={`bases ${region} ${first?.ingestionJobId}`} region={region} first={first} />
    </>
  );
}
