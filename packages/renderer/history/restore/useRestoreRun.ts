import type { RestoreOutcome, RestorePlan } from '@corvane/bridge/history/restore.ts';
import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { useExecuteRestore } from '../requests/useRestore.ts';

/** How many keys were looked after, of all in the plan. */
export interface RunProgress {
  done: number;
  total: number;
}

/** A restore that has ended: with what became of each key, or with why it stopped or could not begin. */
export type EndedRun =
  | { state: 'finished'; outcome: RestoreOutcome }
  | { state: 'stopped'; error: unknown; progress: RunProgress };

export type RestoreRun = ReturnType<typeof useRestoreRun>;

/** Runs a reviewed plan once, and has how far it is and how it ended. There is no run while the user reviews its costs. */
export function useRestoreRun() {
  const { push } = useToast();
  const execute = useExecuteRestore();
  const [run, setRun] = useState<({ state: 'running' } & RunProgress) | EndedRun>();

  const { run: start, isPending } = useSingleFlight(async (moment: Moment, plan: RestorePlan) => {
    let progress: RunProgress | undefined;
    const tell = (next: RunProgress) => {
      progress = next;
      setRun({ state: 'running', ...next });
    };
    const endProgress = api.onTimeTravelRestoreProgress(({ bucketName, done, total }) => {
      if (progress && bucketName === moment.bucketName) tell({ done, total });
    });
    try {
      const onStart = () => tell({ done: 0, total: plan.restoreCount + plan.deleteCount });
      const outcome = await execute({ moment, plan, onStart });
      setRun({ state: 'finished', outcome });
      push(describe(outcome));
    } catch (error) {
      if (error instanceof ReviewDeclined) return;
      if (progress) setRun({ state: 'stopped', error, progress });
      const message = messageOf(error, "Couldn't run the restore plan.");
      push({ variant: 'error', title: 'Restore failed', message });
    } finally {
      endProgress();
    }
  });
  return { run, start, isPending, forget: () => setRun(undefined) };
}

function describe({ restored, deleted, failedCount }: RestoreOutcome): ToastRequest {
  return failedCount > 0
    ? {
        variant: 'error',
        title: 'Restore had errors',
        message: `${formatCount(failedCount)} object(s) failed. See details.`,
      }
    : {
        variant: 'success',
        title: 'Restore complete',
        message: `Restored ${formatCount(restored)} object(s); marked ${formatCount(deleted)} as deleted.`,
      };
}
