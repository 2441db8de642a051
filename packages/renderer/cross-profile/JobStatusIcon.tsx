import { type AnyJobState, isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import { Ban, CircleCheck, CirclePause, CircleX, RefreshCw } from 'lucide-react';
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
  canceled: [Ban, 'text-warning'],
};
const underWay = [RefreshCw, 'text-accent'] as const;

/** The colour in which a state is written. */
export function jobStateTone(status: AnyJobState): string {
  return (marks[status] ?? underWay)[1];
}

/** Shows at a glance how a job stands; the word for it stands beside it. */
export function JobStatusIcon({ status }: { status: AnyJobState }) {
  const [Icon] = marks[status] ?? underWay;
  return (
    <Icon
      aria-hidden
      className={mergeClassNames(
        'size-4 shrink-0',
        jobStateTone(status),
        isActiveJobState(status) && 'animate-spin',
      )}
    />
  );
}
