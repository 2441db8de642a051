import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';

/** Tells a transfer from all others. Retries of one transfer keep its id. */
export function createTransferId(
  direction: TransferJournalEntry['direction'],
  bucket: string,
  key: string,
  time = Date.now(),
): string {
  const place = `${bucket}:${key}`.replace(/[^\w.:-]/g, '_').slice(-160);
  return `${direction}:${place}:${time}`;
}
