import type { NoteStep, TransferItem } from '../transferItem.ts';
import type { TransferRun } from '../transferRun.ts';

/** Transfers an object as it is. Fails with a reason for the user, and can be called again after any failure. */
export async function transferObject(_run: TransferRun, _item: TransferItem, _note: NoteStep): Promise<void> {
  throw new Error('To be built.');
}

/** Deletes the parts of copies that were begun and not finished, as far as the steps tell. */
export async function dropUploads(
  _destination: TransferRun['destination'],
  _item: TransferItem,
  _note: NoteStep,
): Promise<void> {
  throw new Error('To be built.');
}
