import { messageOf } from '../../errors/messageOf.ts';
import type { UrlSpoolRecords } from './spoolRecord.ts';

/** Removes what an upload that is over has left. What cannot be removed now is at its owner's next sign-in. */
export function forgetUrlUpload(
  records: Pick<UrlSpoolRecords, 'markTerminal' | 'remove'>,
  id: string,
  status: 'completed' | 'canceled' = 'canceled',
): void {
  try {
    // Should the file not go, nobody uploads it again.
    records.markTerminal(id, status);
    records.remove(id);
  } catch (error) {
    console.warn('[urlUploads] An upload that is over has left something behind:', messageOf(error));
  }
}
