import { Boxes, Package } from 'lucide-react';
import { useState } from 'react';
import { useObjectPreview } from '../../../objects/index.ts';
import { BuildPanel } from '../../build/BuildPanel.tsx';
import { PickList, pickLists, pickOf } from '../PickList.tsx';
import { IndexFacts } from './IndexFacts.tsx';
import { SimilaritySearch } from './SimilaritySearch.tsx';
import { useVectorBuckets, useVectorIndexes } from './useIndexes.ts';
import { VectorInspector } from './VectorInspector.tsx';

/** The vector buckets of a Region, and what can be done with the index that is chosen there. */
export function VectorPanels({ region }: { region: string }) {
  const [chosenBucket, chooseBucket] = useState<string>();
  const [chosenIndex, chooseIndex] = useState<string>();
  const { preview, dialog } = useObjectPreview();
  const buckets = useVectorBuckets(region);
  const bucketName = pickOf(buckets, chosenBucket);
  const indexes = useVectorIndexes(region, bucketName);
  const indexName = pickOf(indexes, chosenIndex);
  const index = bucketName && indexName ? { region, bucketName, indexName } : undefined;
  // Each index has a search and a list of its own.
  const key = `${bucketName}/${indexName}`;
  return (
    <>
      <BuildPanel
        panel="vector-browser"
        title="Vector buckets & indexes"
        description="S3 Vectors keeps numbers that stand for what texts and pictures are about."
      >
        <div className={pickLists}>
          <PickList
            title="Vector buckets"
            icon={Package}
            reading={buckets}
            permission="s3vectors:ListVectorBuckets"
            none={`There are none in ${region}`}
            chosen={bucketName}
            onChoose={chooseBucket}
          />
          {bucketName && (
            <PickList
              title="Indexes"
              icon={Boxes}
              reading={indexes}
              permission="s3vectors:ListIndexes"
              none="This vector bucket has none"
              chosen={indexName}
              onChoose={chooseIndex}
            />
          )}
        </div>
        {index && <IndexFacts index={index} />}
      </BuildPanel>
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

const NoIndex = () => <p className="text-muted">Choose an index first, in the panel above.</p>;
