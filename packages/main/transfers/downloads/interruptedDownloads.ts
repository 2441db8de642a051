import type { TransferJournal } from '../transfer-journal/transferJournal.ts';
import { partialLengthOf } from './resumeState.ts';

/** Tells of each download that an earlier run has left unfinished whether it can go on. To call before any begins. */
export async function markInterruptedDownloads(transferJournal: TransferJournal): Promise<void> {
  const left = transferJournal
    .listTransfers()
    .filter(({ direction, status, origin }) => direction === 'download' && status === 'active' && !origin);
  for (const { id, localPath } of left) {
    const resumable = Boolean(localPath && (await partialLengthOf(localPath)));
    transferJournal.updateTransfer(id, interruptedDownload(resumable));
  }
}

/** How a download stands that a sign-out or the end of the program has stopped. */
export function interruptedDownload(resumable: boolean) {
  const error = resumable ? 'Interrupted; download can resume' : 'Interrupted before completion';
  return { status: 'interrupted' as const, resumable, error };
}
