import { useObjectPreview } from '../../../objects/index.ts';
import { BuildPanel } from '../../build/BuildPanel.tsx';
import { SimilaritySearch } from './SimilaritySearch.tsx';
import { VectorTransfer } from './transfer/VectorTransfer.tsx';
import { useIndexChoice } from './useIndexChoice.ts';
import { VectorBrowser } from './VectorBrowser.tsx';
import { VectorInspector } from './VectorInspector.tsx';

/** The vector buckets of a Region, and what can be done with the index that is chosen there. */
export function VectorPanels({ region }: { region: string }) {
  const { preview, dialog } = useObjectPreview();
  const choice = useIndexChoice(region);
  const { index } = choice;
  // Each index has a search and a list of its own.
  const key = index && `${index.bucketName}/${index.indexName}`;
  return (
    <>
      <VectorBrowser choice={choice} />
      <BuildPanel
        panel="similarity-query"
        title="Similarity search"
        description="Finds the vectors of the index that are nearest to one of yours."
      >
        {index ? <SimilaritySearch key={key} index={index} onPreview={preview} /> : <NoIndex />}
      </BuildPanel>
      <BuildPanel
        panel="vector-inspector"
        title="Vector inspector"
        description="What the index holds: each vector, with what was stored beside it."
      >
        {index ? <VectorInspector key={key} index={index} onPreview={preview} /> : <NoIndex />}
      </BuildPanel>
      <BuildPanel
        panel="vector-transfer"
        title="Import or export vectors"
        description={
          <>
            As JSON lines, one vector on each: <code>{example}</code>
          </>
        }
      >
        {index ? <VectorTransfer key={key} index={index} /> : <NoIndex />}
      </BuildPanel>
      {dialog}
    </>
  );
}

const example = '{"key": "page-7", "data": {"float32": [0.12, …]}, "metadata": {"page": 7}}';

const NoIndex = () => <p className="text-muted">Choose an index first, in the panel above.</p>;
