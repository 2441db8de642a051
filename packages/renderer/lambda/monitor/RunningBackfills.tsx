/*
 * Lists the backfills from one bucket that are listing or invoking, each with its progress and a
 * button to stop it. The runs come from the store that progress events fill, so a row changes with
 * each event and goes away once its run reports another phase.
 */
import type { BackfillProgress as Told } from '@corvane/bridge/lambda/backfill.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { InlineNotice } from '../../ui/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { BackfillProgress } from './BackfillProgress.tsx';
import { useRunningBackfills } from './backfillRuns.ts';
import { StopBackfill } from './StopBackfill.tsx';
import { useBackfill } from './useBackfill.ts';

/** Lets whoever has left the panel of a backfill find it again, and stop it. */
export function RunningBackfills({ bucketName }: { bucketName: string }) {
  const running = useRunningBackfills(bucketName);
  // Without runs the list is left out whole, so its border and padding take no room.
  if (running.length === 0) return null;
  return (
    <ul aria-label="Running backfills" className="grid gap-3 border-line border-b px-5 py-3">
      {running.map((run) => (
        <RunningBackfill key={run.backfillId} run={run} />
      ))}
    </ul>
  );
}

function RunningBackfill({ run }: { run: Told }) {
  // StopBackfill compares stopped with the row's own backfillId, and keeps its button loading
  // while they match.
  const { stop, stopped, error } = useBackfill();
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <div className="grid min-w-0 flex-1 gap-2">
        <p className="wrap-anywhere font-medium">
          Existing objects are being sent to {functionPlaceOf(run.asked.functionName).name}
        </p>
        <BackfillProgress progress={run} count={undefined} />
        {error !== undefined && <InlineNotice variant="danger">{messageOf(error, '')}</InlineNotice>}
      </div>
      <StopBackfill backfillId={run.backfillId} stop={stop} stopped={stopped} />
    </li>
  );
}
