import type { KnowledgeBase } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { BookOpen, FolderInput } from 'lucide-react';
import { useState } from 'react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { dataOf } from '../../../requests/index.ts';
import { ModeSwitch, PageState, Section } from '../../../ui/index.ts';
import { BuildPanel } from '../../build/BuildPanel.tsx';
import { PickList, pickOf } from '../PickList.tsx';
import { DocumentList } from './DocumentList.tsx';
import { IngestionList } from './IngestionList.tsx';
import { useDataSources, useKnowledgeBases } from './useKnowledgeBases.ts';

/** What the knowledge bases of a Region learn from, and how that goes. */
export function IngestionMonitor({ region }: { region: string }) {
  return (
    <BuildPanel
      panel="ingestion-monitor"
      title="Ingestion monitor"
      description="What the knowledge bases of Amazon Bedrock have learned from their sources."
    >
      <SettingReading
        reading={useKnowledgeBases(region)}
        what="knowledge bases"
        permission="bedrock:ListKnowledgeBases"
        loadingText="Loading knowledge bases"
      >
        {({ knowledgeBases }) =>
          knowledgeBases.length === 0 ? (
            <PageState
              variant="empty"
              icon={<BookOpen />}
              title={`No knowledge bases in ${region}`}
              description="They may be in another Region, which you can choose above."
            />
          ) : (
            <KnowledgeBases region={region} knowledgeBases={knowledgeBases} />
          )
        }
      </SettingReading>
    </BuildPanel>
  );
}

const views = { ingestions: 'Ingestions', documents: 'Documents' };

function KnowledgeBases({
  region,
  knowledgeBases,
}: {
  region: string;
  knowledgeBases: readonly KnowledgeBase[];
}) {
  const [chosenBase, chooseBase] = useState<string>();
  const [chosenSource, chooseSource] = useState<string>();
  const [view, setView] = useState<keyof typeof views>('ingestions');
  const knowledgeBaseId = pickOf(knowledgeBases.map(idOf), chosenBase)!;
  const sources = useDataSources(region, knowledgeBaseId);
  const dataSourceId = pickOf(dataOf(sources)?.dataSources.map(idOf), chosenSource);
  const source = dataSourceId && { region, knowledgeBaseId, dataSourceId };
  return (
    <>
      <div className="grid @2xl:grid-cols-2 gap-4">
        <Section title="Knowledge bases" count={knowledgeBases.length}>
          <PickList
            label="Knowledge bases"
            icon={BookOpen}
            items={knowledgeBases}
            chosen={knowledgeBaseId}
            onChoose={chooseBase}
          />
        </Section>
        <Section title="Data sources" count={dataOf(sources)?.dataSources.length}>
          <SettingReading
            reading={sources}
            what="data sources"
            permission="bedrock:ListDataSources"
            loadingText="Loading data sources"
          >
            {({ dataSources }) =>
              dataSources.length === 0 ? (
                <PageState variant="empty" title="This knowledge base has no data source" />
              ) : (
                <PickList
                  label="Data sources"
                  icon={FolderInput}
                  items={dataSources}
                  chosen={dataSourceId}
                  onChoose={chooseSource}
                />
              )
            }
          </SettingReading>
        </Section>
      </div>
      {source && (
        <>
          <ModeSwitch label="Of the data source" modes={views} mode={view} onChange={setView} />
          {view === 'documents' ? (
            <DocumentList key={dataSourceId} source={source} />
          ) : (
            <IngestionList key={dataSourceId} source={source} />
          )}
        </>
      )}
    </>
  );
}

const idOf = ({ id }: KnowledgeBase) => id;
