import { createStore, useStore } from 'zustand';
import { connectionKey, useConnectionKey } from '../connections/index.ts';

interface CountedRun {
  done: number;
  /** 0 where nobody knows. */
  total: number;
}

/** How far each run is, whatever the window shows meanwhile. Another connection may have something of the same name. */
const runs = createStore<ReadonlyMap<string, CountedRun>>()(() => new Map());

const placeOf = (connection: string, run: string) => `${connection} ${run}`;

/** How far a run is, by the name that `countRun` got; nothing when it does not run. */
export function useRunCount(run: string): CountedRun | undefined {
  const { connection } = useConnectionKey();
  return useStore(runs, (running) => running.get(placeOf(connection, run)));
}

/** Counts what a run has dealt with until it has ended. */
export async function countRun<Reply>(
  run: string,
  total: number,
  start: (runId: string) => Promise<Reply>,
): Promise<Reply> {
  const runId = crypto.randomUUID();
  const place = placeOf(connectionKey(), run);
  const tell = (done: number) => runs.setState(new Map(runs.getState()).set(place, { done, total }), true);
  const endProgress = api.onBulkProgress((progress) => progress.runId === runId && tell(progress.done));
  tell(0);
  try {
    return await start(runId);
  } finally {
    endProgress();
    const others = new Map(runs.getState());
    others.delete(place);
    runs.setState(others, true);
  }
}
