/*
 * Lets the user pick a vector bucket and then an index, and opens the tasks that make, change or
 * delete them. What is picked lives in the choice passed in, while the open task is local state.
 * The buttons set that task, VectorTask renders it, and finishing clears it again.
 */
import { Boxes, Package } from 'lucide-react';
import { useState } from 'react';
import { AddButton } from '../../../bucket-settings/index.ts';
import { ReadOnlyReason } from '../../ReadOnlyReason.tsx';
import { useReadOnlyProfileGuard } from '../../useReadOnlyProfileGuard.ts';
import { WorkbenchPanel } from '../../WorkbenchPanel.tsx';
import { PickList, pickLists } from '../PickList.tsx';
import { IndexFacts } from './IndexFacts.tsx';
import { bucketTasks, indexTasks, TaskButtons } from './manage/TaskButtons.tsx';
import { type Task, VectorTask } from './manage/VectorTask.tsx';
import type { IndexChoice } from './useIndexChoice.ts';

/** The vector buckets of a Region and their indexes, with what makes, changes and deletes them. */
export function VectorBrowser({ choice }: { choice: IndexChoice }) {
  const { region, buckets, bucketName, indexes, indexName, index } = choice;
  const isReadOnly = useReadOnlyProfileGuard();
  // One value for both lists, so opening a task closes whichever was open before. Undefined means
  // that none is open.
  const [task, setTask] = useState<Task>();
  // Spread into the task buttons of buckets and indexes alike, so that both work on the same open
  // task and follow the same read-only state.
  const tasks = { task, onTask: setTask, isReadOnly };
  // Makes the add button of a list. It works as a toggle: pressing it while its own task is open
  // closes that task, and otherwise it replaces the open one.
  const addTo = (what: 'newBucket' | 'newIndex', label: string) => (
    <AddButton
      isOpen={task === what}
      disabled={isReadOnly}
      onClick={() => setTask(task === what ? undefined : what)}
    >
      {label}
    </AddButton>
  );
  return (
    <WorkbenchPanel
      panel="vector-browser"
      title="Vector buckets & indexes"
      description="S3 Vectors keeps numbers that stand for what texts and pictures are about."
    >
      <div className="grid grid-cols-1 gap-4">
        {isReadOnly && <ReadOnlyReason what="changing vectors" />}
        <div className={pickLists}>
          <PickList
            title="Vector buckets"
            icon={Package}
            reading={buckets}
            permission="s3vectors:ListVectorBuckets"
            none={`There are none in ${region}`}
            chosen={bucketName}
            onChoose={(name) => {
              // An open task is closed on a change of bucket, or it would stay open and act on a
              // choice the user did not open it for.
              setTask(undefined);
              choice.chooseBucket(name);
            }}
            actions={addTo('newBucket', 'New vector bucket')}
          >
            <TaskButtons name={bucketName} tasks={bucketTasks} {...tasks} />
          </PickList>
          {bucketName && (
            <PickList
              title="Indexes"
              icon={Boxes}
              reading={indexes}
              permission="s3vectors:ListIndexes"
              none="This vector bucket has none"
              chosen={indexName}
              onChoose={(name) => {
                // The same holds for indexes: a task opened for one index must not carry over to
                // the next.
                setTask(undefined);
                choice.chooseIndex(name);
              }}
              actions={addTo('newIndex', 'New index')}
            >
              <TaskButtons name={indexName} tasks={indexTasks} {...tasks} />
            </PickList>
          )}
        </div>
        {index && <IndexFacts index={index} />}
        <VectorTask task={task} choice={choice} onDone={() => setTask(undefined)} />
      </div>
    </WorkbenchPanel>
  );
}
