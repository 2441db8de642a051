import type { NoteStep, TransferItem } from '../transferItem.ts';
import type { TransferRun } from '../transferRun.ts';

/** Transfers all versions and deletions of a key in their order. One that fails holds back the later ones of that key. */
export async function transferHistory(
  _run: TransferRun,
  _item: TransferItem,
  _note: NoteStep,
): Promise<void> {
  throw new Error('To be built.');
}
