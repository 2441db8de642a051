import type { EmptyingCounts } from '@corvane/bridge/objects/emptyBucket.ts';
import { createStore, useStore } from 'zustand';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';

/** How far the emptying of a bucket is, or how the last one went. */
export interface BucketEmptying extends EmptyingCounts {
  state: 'running' | 'completed' | 'failed';
  /** How much there was to delete, when that was counted to its end. */
  total?: number | undefined;
  /** Why something remains. */
  reason?: string;
}

interface EmptyingBuckets {
  /** By connection and name: another server may have a bucket of the same name. */
  emptyingBuckets: ReadonlyMap<string, BucketEmptying>;
  /** The bucket whose dialog is open: that tells itself how the emptying ended. */
  shownPlace: string | undefined;
  setEmptyingBucket(place: string, emptying: BucketEmptying | undefined): void;
}

/** The buckets that are being emptied, whatever the window shows meanwhile. */
export const emptyingBucketsStore = createStore<EmptyingBuckets>()((set) => ({
  emptyingBuckets: new Map(),
  shownPlace: undefined,
  setEmptyingBucket: (place, emptying) =>
    set(({ emptyingBuckets }) => {
      const next = new Map(emptyingBuckets);
      if (emptying) next.set(place, emptying);
      else next.delete(place);
      return { emptyingBuckets: next };
    }),
}));

/** What the store keeps a bucket under. */
export function placeOf(connection: string, bucketName: string): string {
  return `${connection} ${bucketName}`;
}

/** Takes the end of an emptying out of the store, once its dialog has faded. */
export function forgetEmptying(place: string, emptying: BucketEmptying): void {
  setTimeout(() => {
    const { emptyingBuckets, setEmptyingBucket } = emptyingBucketsStore.getState();
    // Another emptying may have begun.
    if (emptyingBuckets.get(place) === emptying) setEmptyingBucket(place, undefined);
  }, 500);
}

/** What there is to tell of the emptying of a bucket of the active connection. */
export function useBucketEmptying(bucketName: string | undefined): BucketEmptying | undefined {
  const { connection } = useConnectionKey();
  return useStore(emptyingBucketsStore, ({ emptyingBuckets }) =>
    emptyingBuckets.get(placeOf(connection, bucketName ?? '')),
  );
}

/** Whether a bucket of the active connection is being emptied. */
export function isEmptyingBucket(bucketName: string): boolean {
  const place = placeOf(connectionKey(), bucketName);
  return emptyingBucketsStore.getState().emptyingBuckets.get(place)?.state === 'running';
}
