import { useState } from 'react';
import { useObjectPreview } from '../../../objects/index.ts';
import { dataOf } from '../../../requests/index.ts';
import { BuildPanel } from '../../build/BuildPanel.tsx';
import { pickOf } from '../PickList.tsx';
import { SimilaritySearch } from './SimilaritySearch.tsx';
import { useVectorBuckets, useVectorIndexes } from './useIndexes.ts';
import { VectorBrowser } from './VectorBrowser.tsx';
import { VectorInspector } from './VectorInspector.tsx';

/** The vector buckets of a Region, and what can be done with the index that is chosen there. */
export function VectorPanels({ region }: { region: string }) {
  const [chosenBucket, chooseBucket] = useState<string>();
  const [chosenIndex, chooseIndex] = useState<string>();
  const { preview, dialog } = useObjectPreview();
  const buckets = useVectorBuckets(region);
  const bucketName = pickOf(dataOf(buckets)?.buckets.map(nameOf), chosenBucket);
  const indexes = useVectorIndexes(region, bucketName);
  const indexName = pickOf(dataOf(indexes)?.indexes.map(nameOf), chosenIndex);
  const index = bucketName && indexName ? { region, bucketName, indexName } : undefined;
  // Each index has a search and a list of its own.
  const key = index && `${index.bucketName}/${index.indexName}`;
  return (
    <>
      <VectorBrowser
        region={region}
        buckets={buckets}
        indexes={indexes}
        index={index}
        bucketName={bucketName}
        onChooseBucket={(name) => {
          chooseBucket(name);
          chooseIndex(undefined);
        }}
        onChooseIndex={chooseIndex}
      />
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
      {dialog}
    </>
  );
}

const nameOf = ({ name }: { name: string }) => name;

const NoIndex = () => <p className="text-muted">Choose an index first, in the panel above.</p>;
