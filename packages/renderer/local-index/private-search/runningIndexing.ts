import { createStore, useStore } from 'zustand';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';

interface Indexing {
  done: number;
  total: number;
}

/** How far each bucket's indexing is, whatever the window shows meanwhile. Another server may have one of the same name. */
const indexings = createStore<ReadonlyMap<string, Indexing>>()(() => new Map());

const placeOf = (connection: string, bucketName: string) => `${connection} ${bucketName}`;

/** How far the indexing of a bucket is; nothing when none runs. */
export function useRunningIndexing(bucketName: string): Indexing | undefined {
  const { connection } = useConnectionKey();
  return useStore(indexings, (running) => running.get(placeOf(connection, bucketName)));
}

/** Counts the files of an indexing until it has ended. */
export async function countIndexing<Reply>(
  bucketName: string,
  total: number,
  start: (runId: string) => Promise<Reply>,
): Promise<Reply> {
  const runId = crypto.randomUUID();
  const place = placeOf(connectionKey(), bucketName);
  const tell = (done: number) =>
    indexings.setState(new Map(indexings.getState()).set(place, { done, total }), true);
  const endProgress = api.onBulkProgress((progress) => progress.runId === runId && tell(progress.done));
  tell(0);
  try {
    return await start(runId);
  } finally {
    endProgress();
    const others = new Map(indexings.getState());
    others.delete(place);
    indexings.setState(others, true);
  }
}
