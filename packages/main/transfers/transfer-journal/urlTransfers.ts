import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { isWebAddress, shownAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import { isOfFile, withShownAddress } from './transferHistory.ts';

/** An upload that reads an address of the web. */
interface UrlTransfer extends Owner {
  bucketName: string;
  s3Key: string;
  url: string;
}

/** Whether a row of the history tells of this upload. */
export function isOfUrl(row: TransferJournalEntry, upload: UrlTransfer): boolean {
  return isOfFile(row, { ...upload, filePath: shownAddress(upload.url) }, upload);
}

/** Whether a row tells of an upload that reads an address of the web. */
export function isFromWeb({ direction, localPath }: TransferJournalEntry): boolean {
  return direction === 'upload' && localPath !== undefined && isWebAddress(localPath);
}

/** Reads the stored rows. Earlier versions kept whole addresses, which must not stay on disk. */
export function readShortened(records: RecordFile<TransferJournalEntry>): TransferJournalEntry[] {
  const stored = records.list();
  const rows = stored.map(withShownAddress);
  if (rows.some(({ localPath }, index) => localPath !== stored[index]?.localPath)) {
    try {
      records.replaceAll(rows);
    } catch (error) {
      console.error('[transferJournal] Addresses of earlier versions are still on disk', error);
    }
  }
  return rows;
}
