import { Button } from '../../../../ui/index.ts';
import type { Task } from './VectorTask.tsx';

type Tasks = Partial<Record<Task, string>>;

export const bucketTasks: Tasks = { policy: 'Policy', bucketTags: 'Tags', deleteBucket: 'Delete…' };
export const indexTasks: Tasks = { indexTags: 'Tags', deleteIndex: 'Delete…' };

interface Props {
  /** Of what they are. */
  name: string | undefined;
  tasks: Tasks;
  task: Task | undefined;
  onTask: (task: Task | undefined) => void;
  isReadOnly: boolean;
}

/** What can be done with a vector bucket or an index. A second click closes what the first has opened. */
export function TaskButtons({ name, tasks, task, onTask, isReadOnly }: Props) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would be for fields
    <div role="group" aria-label={name} className="mt-1 flex gap-1">
      {Object.entries(tasks).map(([each, label]) => {
        const deletes = each.startsWith('delete');
        return (
          <Button
            key={each}
            variant="ghost"
            size="sm"
            disabled={deletes && isReadOnly}
            {...(!deletes && { 'aria-expanded': each === task })}
            onClick={() => onTask(each === task ? undefined : (each as Task))}
          >
            {label}
          </Button>
        );
      })}
    </div>
  );
}
