import type { StorageClassChange } from '@corvane/bridge/cost/storageClass.ts';
import { createStore, useStore } from 'zustand';
import { useConnectionKey } from '../../connections/index.ts';

/** A bucket on its way to another storage class, or how that has ended. */
export interface ClassChange {
  storageClass: string;
  isRunning: boolean;
  /** Missing until the bucket was listed. */
  progress?: { done: number; total: number } | undefined;
  /** What has become of the objects. */
  outcome?: StorageClassChange | undefined;
  /** Why none has changed. */
  reason?: string | undefined;
}

/** The changes by connection and bucket, whatever the window shows meanwhile. */
export const classChangesStore = createStore<{ changes: ReadonlyMap<string, ClassChange> }>()(() => ({
  changes: new Map(),
}));

export function setClassChange(place: string, change: ClassChange | undefined): void {
  const changes = new Map(classChangesStore.getState().changes);
  if (change) changes.set(place, change);
  else changes.delete(place);
  classChangesStore.setState({ changes });
}

/** What the store keeps a bucket of the active connection under, and what there is. */
export function useClassChange(bucketName: string): { place: string; change: ClassChange | undefined } {
  const { connection } = useConnectionKey();
  const place = `${connection} ${bucketName}`;
  return { place, change: useStore(classChangesStore, ({ changes }) => changes.get(place)) };
}
