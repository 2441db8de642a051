import { ask, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** How long a change can be taken back, in minutes. */
export const undoMinutes = 30;
/** Of how many objects one change can be taken back here. For more, there is Time Travel. */
export const mostUndone = 1000;

/** What one request has changed, and how it can be taken back. */
export interface RecentChange {
  id: string;
  /** In milliseconds since 1970. */
  at: number;
  /** The request's channel. */
  operation: string;
  bucketName: string;
  /** How many objects it has written or deleted, and the keys of some. */
  count: number;
  keys: string[];
}

export const undoRequests = {
  /** What can be taken back on this connection, the newest first. */
  zavuUndoList: ask<
    Answer<{
      changes: RecentChange[];
      /** How many more were made on other connections. */
      elsewhere: number;
      /** Buckets that were changed lately and keep no versions: nothing can be brought back there. */
      withoutVersions: string[];
    }>
  >('zavu:undo:list', 'reads'),
  /** Takes a change back, but for objects that somebody has written since. */
  zavuUndoApply: request<
    { id: string },
    { success: true; undone: number; failed: { key: string; error: string }[] } | CodedFailure
  >('zavu:undo:apply', 'checked'),
};
