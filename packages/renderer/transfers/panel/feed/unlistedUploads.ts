import type { TransferJournalEntry, UploadSnapshot } from '@corvane/bridge/transfers/transferList.ts';

/** Uploads that are no rows of the Transfers panel: files that were chosen or dropped are in the upload list. */
export interface UnlistedUploads {
  running: number;
  /** Paused or interrupted. */
  waiting: number;
}

/** Counts them: the main process counts all uploads, and has some of them in its journal. */
export function countUnlistedUploads(
  all: UploadSnapshot,
  journal: readonly TransferJournalEntry[],
): UnlistedUploads {
  const listed = journal.filter(({ direction }) => direction === 'upload');
  const running = listed.filter(({ status }) => status === 'active' || status === 'queued');
  const waiting = listed.filter(({ resumable, status }) => resumable && resumableStates.has(status));
  return {
    running: Math.max(0, all.active + all.urlActive - running.length),
    waiting: Math.max(0, all.resumable - all.active - waiting.length),
  };
}

const resumableStates = new Set<string>(['failed', 'canceled', 'interrupted']);
