/*
 * Turns the open task into its form or dialog, using the bucket and index of the shared choice.
 * Whatever is created is selected first, and then the task is closed. If a task lacks what it
 * works on, nothing is rendered.
 */
import { dataOf } from '../../../../requests/index.ts';
import type { IndexChoice } from '../useIndexChoice.ts';
import { DeleteIndex } from './DeleteIndex.tsx';
import { DeleteVectorBucket } from './DeleteVectorBucket.tsx';
import { NewIndex } from './NewIndex.tsx';
import { NewVectorBucket } from './NewVectorBucket.tsx';
import { VectorPolicy } from './VectorPolicy.tsx';
import { VectorTags } from './VectorTags.tsx';

/** What is done with the vector bucket and the index that are chosen, one at a time. */
export type Task =
  'newBucket' | 'policy' | 'bucketTags' | 'deleteBucket' | 'newIndex' | 'indexTags' | 'deleteIndex';

interface Props {
  task: Task | undefined;
  choice: IndexChoice;
  onDone: () => void;
}

/** What the user has opened below the lists, or over them. */
export function VectorTask({ task, choice, onDone }: Props) {
  const { region, buckets, bucketName, indexes, index } = choice;
  // Stands before the check for a bucket, since it is the one task that works without any.
  if (task === 'newBucket')
    return (
      <NewVectorBucket
        region={region}
        onMade={(name) => {
          choice.chooseBucket(name);
          onDone();
        }}
        onCancel={onDone}
      />
    );
  if (!bucketName) return null;
  const bucket = { region, bucketName };
  if (task === 'newIndex')
    return (
      <NewIndex
        bucket={bucket}
        onMade={(name) => {
          choice.chooseIndex(name);
          onDone();
        }}
        onCancel={onDone}
      />
    );
  if (task === 'policy') return <VectorPolicy key={bucketName} bucket={bucket} />;
  if (task === 'deleteBucket') return <DeleteVectorBucket bucket={bucket} onClose={onDone} />;
  if (task === 'deleteIndex') return index && <DeleteIndex index={index} onClose={onDone} />;

  // What is left is one of the two tag tasks, or no task at all, which ends two lines below.
  const [name, list] = task === 'indexTags' ? [index?.indexName, indexes] : [bucketName, buckets];
  // Tags are addressed by ARN, which the choice does not give directly, so it is looked up by
  // name. Until the list is read and has that name, nothing shows.
  const resourceArn = dataOf(list)?.find((each) => each.name === name)?.arn;
  if (!task || !name || !resourceArn) return null;
  return <VectorTags key={resourceArn} name={name} resource={{ region, resourceArn }} />;
}
