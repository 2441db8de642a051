import type { InputOf } from '@corvane/bridge/declare.ts';
import type { BackfillProgress, backfillRequests } from '@corvane/bridge/lambda/backfill.ts';
import { createStore, useStore } from 'zustand';
import { answerOf } from '../../answers/answerOf.ts';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';

export type Backfill = Omit<InputOf<typeof backfillRequests.lambdaBuilderStartBackfill>, 'backfillId'>;

/** A backfill that runs, or how it ended. */
export interface BackfillRun {
  asked: Backfill;
  progress: BackfillProgress;
}

/** The last backfill of each function from each bucket. They go on whatever the window shows meanwhile. */
const runs = createStore<ReadonlyMap<string, BackfillRun>>()(() => new Map());

type Place = Pick<Backfill, 'functionName' | 'bucketName'>;

const placeOf = (connection: string, { functionName, bucketName }: Place) =>
  `${connection} ${bucketName} ${functionName}`;

/** How the last backfill of a function from a bucket stands. */
export function useBackfillRun(place: Place): BackfillRun | undefined {
  const { connection } = useConnectionKey();
  return useStore(runs, (all) => all.get(placeOf(connection, place)));
}

export function isRunning(run: BackfillRun | undefined): run is BackfillRun {
  return run !== undefined && (run.progress.phase === 'listing' || run.progress.phase === 'invoking');
}

/** Begins a backfill, and follows it to its end. */
export async function startBackfill(asked: Backfill) {
  const place = placeOf(connectionKey(), asked);
  const backfillId = `bf-${crypto.randomUUID()}`;
  const tell = (progress: BackfillProgress) => {
    const run = { asked, progress };
    runs.setState(new Map(runs.getState()).set(place, run), true);
    if (!isRunning(run)) endProgress();
  };
  // The first news may come before the answer.
  const endProgress = api.onLambdaBuilderBackfillProgress(
    (news) => news.backfillId === backfillId && tell(news),
  );
  tell({ backfillId, phase: 'listing', listed: 0, invoked: 0, failed: 0 });
  try {
    return await answerOf(
      api.lambdaBuilderStartBackfill({ ...asked, backfillId }),
      'Backfill failed to start',
    );
  } catch (error) {
    endProgress();
    const others = new Map(runs.getState());
    others.delete(place);
    runs.setState(others, true);
    throw error;
  }
}
