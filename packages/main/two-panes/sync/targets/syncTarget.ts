import type { SyncItem, SyncRow } from '@corvane/bridge/two-panes/localSync.ts';

export interface SyncCopy {
  signal: AbortSignal;
  /** So many bytes of the file have arrived, altogether. */
  onProgress(bytes: number): void;
  /** Deletes what the new file cannot be beside; nothing when there is no such thing. */
  makeWay?: (() => Promise<void>) | undefined;
}

/**
 * The side of a sync that changes. Each step looks first whether it finds what was reviewed, and fails otherwise. It
 * changes all of a file or nothing.
 */
export interface SyncTarget {
  /** Brings the row's source here. */
  copy(row: SyncRow, copy: SyncCopy): Promise<unknown>;
  remove(item: SyncItem): Promise<void>;
  close(): Promise<void>;
}
