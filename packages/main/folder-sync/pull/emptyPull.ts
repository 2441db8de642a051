import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';

/** Of a pull that could not begin. */
export const emptyPull: PullResult = {
  ok: false,
  downloaded: 0,
  skipped: 0,
  conflicts: 0,
  totalRemote: 0,
  bytesDownloaded: 0,
  failed: 0,
  sample: [],
};

/** The `error` of a pull that the user, or the end of the session, has stopped. */
export const pullStopped = 'Pull canceled by user';
