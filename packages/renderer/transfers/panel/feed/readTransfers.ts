import { notBuiltYet } from '@corvane/bridge/app/notBuiltYet.ts';
import type { Failure } from '@corvane/bridge/failure.ts';
import type { TransferSources } from '../rows/buildTransferRows.ts';
import { loadTransferStatus } from './loadTransferStatus.ts';

/** What the main process knows of all transfers at one moment. */
export interface TransfersRead {
  sources: TransferSources;
  /** What the sources say that could not be read. */
  error: string | null;
}

/** Asks all sources at once. The names of those that this version does not have are noted in `missing`. */
export async function readTransfers(missing: Set<string>): Promise<TransfersRead> {
  const read = async <Reply extends { success: true }>(
    name: string,
    ask: () => Promise<Reply | Failure>,
  ): Promise<{ reply?: Reply; error?: string }> => {
    if (missing.has(name)) return {};
    const reply = await loadTransferStatus(ask, name);
    if (reply.success) return { reply };
    if (reply.error !== `${name}: ${notBuiltYet}`)
      return { error: reply.error || `Could not read ${name.toLowerCase()}` };
    missing.add(name);
    return {};
  };

  const [journal, crossProfile, multiDownloads, prefixMoves] = await Promise.all([
    read('Transfer journal', api.transferGetQueue),
    read('Cross-bucket transfers', api.crossProfileTransferList),
    read('Downloads', api.multiDownloadListJobs),
    read('Folder moves', api.prefixMoveList),
  ]);
  const errors = [journal, crossProfile, multiDownloads, prefixMoves].flatMap(({ error }) => error ?? []);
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
