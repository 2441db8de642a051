/*
 * Lets the user pick a knowledge base, then one of its data sources, and shows that source's
 * ingestions or documents with a button that starts a new ingestion. The choices form a chain: the
 * region gives the bases, the picked base gives the sources, and the picked source is passed down
 * as one address with the region and base. Each level stays hidden until the one above it has an
 * id. What is chosen and which list is open live in local state.
 */
import type { SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { BookOpen, FolderInput } from 'lucide-react';
import { useState } from 'react';
import { ModeSwitch } from '../../../ui/index.ts';
import { WorkbenchPanel } from '../../WorkbenchPanel.tsx';
import { PickList, pickLists, pickOf } from '../PickList.tsx';
import { DocumentList } from './DocumentList.tsx';
import { IngestionList } from './IngestionList.tsx';
import { StartIngestion } from './StartIngestion.tsx';
import { useDataSources, useKnowledgeBases } from './useKnowledgeBases.ts';

/**
 * The keys double as the type of the view state below, so a new mode needs both an entry here and
 * a branch where the list component is picked.
 */
const views = { ingestions: 'Ingestions', documents: 'Documents' };

interface Props {
  region: string;
  /** The data source to begin with. */
  first: SourceAddress | undefined;
}

/** What the knowledge bases of a Region learn from, and how that goes. */
export function IngestionMonitor({ region, first }: Props) {
  // Both initial values are read on the first render alone. A different first source passed later
  // does not move the choice unless the component is mounted anew.
  const [chosenBase, chooseBase] = useState(first?.knowledgeBaseId);
  const [chosenSource, chooseSource] = useState(first?.dataSourceId);
  const [view, setView] = useState<keyof typeof views>('ingestions');
  const bases = useKnowledgeBases(region);
  const knowledgeBaseId = pickOf(bases, chosenBase);
  // Without a base the id is undefined, which the hook turns into an empty string and so leaves
  // the request disabled.
  const sources = useDataSources(region, knowledgeBaseId);
  const dataSourceId = pickOf(sources, chosenSource);
  const List = view === 'documents' ? DocumentList : IngestionList;
  return (
    <WorkbenchPanel
      panel="ingestion-monitor"
      title="Ingestion monitor"
      description="What the knowledge bases of Amazon Bedrock have learned from their sources."
    >
      <div className={pickLists}>
        <PickList
          title="Knowledge bases"
          icon={BookOpen}
          reading={bases}
          permission="bedrock:ListKnowledgeBases"
          none={`There are none in ${region}`}
          chosen={knowledgeBaseId}
          onChoose={chooseBase}
        />
        {knowledgeBaseId && (
          <PickList
            title="Data sources"
            icon={FolderInput}
            reading={sources}
            permission="bedrock:ListDataSources"
            none="This knowledge base has none"
            chosen={dataSourceId}
            onChoose={chooseSource}
          />
        )}
      </div>
      {knowledgeBaseId && dataSourceId && (
        <div className="mt-4 grid grid-cols-1 gap-3">
          <div className="flex flex-wrap justify-between gap-2">
            <ModeSwitch label="Of the data source" modes={views} mode={view} onChange={setView} />
            <StartIngestion key={dataSourceId} source={{ region, knowledgeBaseId, dataSourceId }} />
          </div>
          <List key={dataSourceId} source={{ region, knowledgeBaseId, dataSourceId }} />
        </div>
      )}
    </WorkbenchPanel>
  );
}
