import { type AnyJobState, isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { CircleCheck, CirclePause, CircleX, RefreshCw } from 'lucide-react';
import { mergeClassNames } from '../ui/index.ts';

const failed = [CircleX, 'text-danger'] as const;
const waiting = [CirclePause, 'text-warning'] as const;

const marks: Partial<Record<AnyJobState, readonly [icon: typeof CircleX, tone: string]>> = {
  completed: [CircleCheck, 'text-success'],
  failed,
  'completed-with-errors': failed,
  blocked: failed,
  paused: waiting,
  interrupted: waiting,
};

/** Shows at a glance how a job stands; the word for it stands beside it. */
export function JobStatusIcon({ status }: { status: AnyJobState }) {
  const [Icon, tone] = marks[status] ?? [RefreshCw, 'text-accent'];
  return (
    <Icon
      aria-hidden
      className={mergeClassNames('size-4 shrink-0', tone, isActiveJobState(status) && 'animate-spin')}
    />
  );
}
