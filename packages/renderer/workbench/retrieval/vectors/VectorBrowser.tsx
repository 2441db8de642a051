import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { Boxes, Package } from 'lucide-react';
import { SettingReading } from '../../../bucket-settings/index.ts';
import { dataOf } from '../../../requests/index.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { PageState, Section } from '../../../ui/index.ts';
import { BuildPanel } from '../../build/BuildPanel.tsx';
import { PickList } from '../PickList.tsx';
import { useIndexStats, type useVectorBuckets, type useVectorIndexes } from './useIndexes.ts';

interface Props {
  region: string;
  buckets: ReturnType<typeof useVectorBuckets>;
  indexes: ReturnType<typeof useVectorIndexes>;
  bucketName: string | undefined;
  index: IndexAddress | undefined;
  onChooseBucket: (name: string) => void;
  onChooseIndex: (name: string) => void;
}

/** The vector buckets, and the indexes of one of them. */
export function VectorBrowser({ region, buckets, ...rest }: Props) {
  return (
    <BuildPanel
      panel="vector-browser"
      title="Vector buckets & indexes"
      description="S3 Vectors keeps numbers that stand for what texts and pictures are about."
    >
      <SettingReading
        reading={buckets}
        what="vector buckets"
        permission="s3vectors:ListVectorBuckets"
        loadingText="Loading vector buckets"
      >
        {(found) =>
          found.buckets.length === 0 ? (
            <PageState
              variant="empty"
              icon={<Boxes />}
              title={`No vector buckets in ${region}`}
              description="They may be in another Region, which you can choose above."
            />
          ) : (
            <Lists names={found.buckets.map(({ name }) => name)} {...rest} />
          )
        }
      </SettingReading>
    </BuildPanel>
  );
}

function Lists({
  names,
  indexes,
  bucketName,
  index,
  onChooseBucket,
  onChooseIndex,
}: Omit<Props, 'region' | 'buckets'> & { names: string[] }) {
  return (
    <>
      <div className="grid @2xl:grid-cols-2 gap-4">
        <Section title="Vector buckets" count={names.length}>
          <PickList
            label="Vector buckets"
            icon={Package}
            items={names.map(itemOf)}
            chosen={bucketName}
            onChoose={onChooseBucket}
          />
        </Section>
        <Section title="Indexes" count={dataOf(indexes)?.indexes.length}>
          <SettingReading
            reading={indexes}
            what="indexes"
            permission="s3vectors:ListIndexes"
            loadingText="Loading indexes"
          >
            {(found) =>
              found.indexes.length === 0 ? (
                <PageState variant="empty" title="This vector bucket has no index" />
              ) : (
                <PickList
                  label="Indexes"
                  icon={Boxes}
                  items={found.indexes.map(({ name }) => itemOf(name))}
                  chosen={index?.indexName}
                  onChoose={onChooseIndex}
                />
              )
            }
          </SettingReading>
        </Section>
      </div>
      {index && <IndexFacts index={index} />}
    </>
  );
}

const itemOf = (name: string) => ({ id: name, name });

function IndexFacts({ index }: { index: IndexAddress }) {
  const stats = dataOf(useIndexStats(index));
  if (!stats) return null;
  const { dimension, distanceMetric, vectorCount, hasMoreVectors } = stats;
  const count = vectorCount !== undefined && `${formatCount(vectorCount)}${hasMoreVectors ? ' or more' : ''}`;
  return (
    <p className="select-text text-muted">
      {[count && `${count} vectors`, `${formatCount(dimension)} dimensions`, `${distanceMetric} distance`]
        .filter(Boolean)
        .join(' · ')}
    </p>
  );
}
