import type { TransferJournal } from '../transfer-journal/transferJournal.ts';
import { isFromWeb, isOfUrl } from '../transfer-journal/urlTransfers.ts';
import type { UrlSpoolRecords, UrlSpoolStatus } from './spoolRecord.ts';

const canGoOn: UrlSpoolStatus[] = ['downloading', 'paused', 'staged'];
const waitsForUser: UrlSpoolStatus[] = ['paused', 'source-error'];

/** Corrects the rows of uploads from the web that say that they can go on, but whose source was given up or is lost. */
export function correctUrlTransfers(
  journal: Pick<TransferJournal, 'disableRecoveryWhere'>,
  records: Pick<UrlSpoolRecords, 'listIfUnlocked'>,
): void {
  let known: ReturnType<typeof records.listIfUnlocked> | null = null;
  journal.disableRecoveryWhere((row) => {
    if (!isFromWeb(row) || row.status === 'active' || row.status === 'queued') return false;
    // Asked only when there is such a row, as a locked keyring takes its time.
    if (known === null) known = records.listIfUnlocked();
    return known?.some((record) => canGoOn.includes(record.status) && isOfUrl(row, record)) === false;
  });
}

/** Removes what is kept for a retry that nobody can ask for any more, as its row is gone. */
export function removeUnlistedUrlUploads(
  journal: Pick<TransferJournal, 'listTransfers'>,
  records: Pick<UrlSpoolRecords, 'list' | 'remove' | 'removeLost'>,
): void {
  const tryTo = (remove: () => void) => {
    try {
      remove();
    } catch (error) {
      console.warn('[urlUploadRecovery] A spool that nobody needs is still there', error);
    }
  };
  for (const record of records.list()) {
    if (!waitsForUser.includes(record.status)) continue;
    if (journal.listTransfers().some((row) => isOfUrl(row, record))) continue;
    tryTo(() => records.remove(record.id));
  }
  tryTo(() => records.removeLost());
}
