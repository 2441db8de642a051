/*
 * Lays out the vector tools of a Region: a browser for choosing an index, then panels for search,
 * inspection, transfer and cost that work on the chosen one. useIndexChoice owns the choice; the
 * browser gets all of it and so can change it, while the panels get only the index. While none is
 * chosen, each of them shows a hint instead. Search and inspector share one object preview, whose
 * dialog is rendered once, after the panels.
 */
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { useObjectPreview } from '../../../objects/index.ts';
import { WorkbenchPanel } from '../../WorkbenchPanel.tsx';
import { SimilaritySearch } from './search/SimilaritySearch.tsx';
import { VectorTransfer } from './transfer/VectorTransfer.tsx';
import { useIndexChoice } from './useIndexChoice.ts';
import { VectorBrowser } from './VectorBrowser.tsx';
import { VectorCosts } from './VectorCosts.tsx';
import { VectorInspector } from './VectorInspector.tsx';

interface Props {
  region: string;
  /** The index to begin with. */
  first: Partial<IndexAddress> | undefined;
}

/** The vector buckets of a Region, and what can be done with the index that is chosen there. */
export function VectorPanels({ region, first }: Props) {
  const { preview, dialog } = useObjectPreview();
  const choice = useIndexChoice(region, first);
  const { index, indexArn } = choice;
  // Each index has a search and a list of its own.
  const key = index && `${index.bucketName}/${index.indexName}`;
  return (
    <>
      <VectorBrowser choice={choice} />
      <WorkbenchPanel
        panel="similarity-query"
        title="Similarity search"
        description="Finds what of the index is nearest to your question."
      >
        {index ? (
          <SimilaritySearch key={key} index={index} indexArn={indexArn} onPreview={preview} />
        ) : (
          <NoIndex />
        )}
      </WorkbenchPanel>
      <WorkbenchPanel
        panel="vector-inspector"
        title="Vector inspector"
        description="What the index holds: each vector, with what was stored beside it."
      >
        {index ? <VectorInspector key={key} index={index} onPreview={preview} /> : <NoIndex />}
      </WorkbenchPanel>
      <WorkbenchPanel
        panel="vector-transfer"
        title="Import or export vectors"
        description={
          <>
            As JSON lines, one vector on each: <code>{example}</code>
          </>
        }
      >
        {index ? <VectorTransfer key={key} index={index} /> : <NoIndex />}
      </WorkbenchPanel>
      <WorkbenchPanel
        panel="vector-cost"
        title="Vector cost lens"
        description="What the index costs at most, by the prices that AWS publishes for us-east-1. Other Regions can cost more, and very large indexes cost less."
      >
        {index ? <VectorCosts key={key} index={index} /> : <NoIndex />}
      </WorkbenchPanel>
      {dialog}
    </>
  );
}

/**
 * Text to be read, not JSON to be parsed, as the ellipsis shows. It can stand below its use
 * because the component reads it only when it renders, after the module has loaded.
 */
const example = '{"key": "page-7", "data": {"float32": [0.12, …]}, "metadata": {"page": 7}}';

const NoIndex = () => <p className="text-muted">Choose an index first, in the panel above.</p>;
