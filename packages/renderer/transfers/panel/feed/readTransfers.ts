/*
 * Asks the sources side by side and sorts the answers into lists and one joined error text. A
 * source that fails leaves its list undefined, which the row builder takes as empty, so the others
 * still show.
 */
import type { Failure } from '@corvane/bridge/failure.ts';
import type { TransferSources } from '../rows/buildTransferRows.ts';
import { loadTransferStatus } from './loadTransferStatus.ts';

/** What the main process knows of all transfers at one moment. */
export interface TransfersRead {
  sources: TransferSources;
  /** What the sources say that could not be read. */
  error: string | null;
}

/** Asks all sources at once. */
export async function readTransfers(): Promise<TransfersRead> {
  const read = async <Reply extends { success: true }>(
    name: string,
    ask: () => Promise<Reply | Failure>,
  ): Promise<{ reply?: Reply; error?: string }> => {
    // Does not reject, as a throw or a missing function comes back as a failure. Promise.all below
    // therefore waits for all answers.
    const reply = await loadTransferStatus(ask, name);
    // An empty error text is replaced too, for example by "Could not read folder moves"; otherwise
    // the failure would vanish from the joined message.
    return reply.success ? { reply } : { error: reply.error || `Could not read ${name.toLowerCase()}` };
  };

  const [journal, crossProfile, multiDownloads, prefixMoves] = await Promise.all([
    read('Transfer journal', api.transferGetQueue),
    read('Cross-bucket transfers', api.crossProfileTransferList),
    read('Downloads', api.multiDownloadListJobs),
    read('Folder moves', api.prefixMoveList),
  ]);
  const errors = [journal, crossProfile, multiDownloads, prefixMoves].flatMap(({ error }) => error ?? []);
  // Restores come with the journal's reply, so when that fails both lists are missing.
  return {
    sources: {
      journal: journal.reply?.transfers,
      restores: journal.reply?.restores,
      crossProfile: crossProfile.reply?.jobs,
      multiDownloads: multiDownloads.reply?.jobs,
      prefixMoves: prefixMoves.reply?.jobs,
    },
    error: errors.join('; ') || null,
  };
}
