import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { PlanStep } from './PlanStep.tsx';
import { RestoreProgress } from './RestoreProgress.tsx';
import { RestoreResult } from './RestoreResult.tsx';
import type { RestoreRun } from './useRestoreRun.ts';

interface Props {
  /** What is brought back, and to when. */
  moment: Moment;
  restore: RestoreRun;
  /** Back to the folder as it was, also once all is done. */
  onLeave: () => void;
}

/** The steps of a restore, each with the dialog's footer. Mount it anew for each moment. */
export function RollBack({ moment, restore: { run, start, isPending, forget }, onLeave }: Props) {
  if (!run) {
    return (
      <PlanStep
        moment={moment}
        isPending={isPending}
        onConfirm={(plan) => void start(moment, plan)}
        onLeave={onLeave}
      />
    );
  }
  if (run.state === 'running') return <RestoreProgress {...run} />;
  return <RestoreResult run={run} onPlanAgain={forget} onLeave={onLeave} />;
}
