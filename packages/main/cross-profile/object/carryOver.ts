import type { ObjectHead } from '../../objects/index.ts';
import type { NoteStep, TransferStep } from '../transferItem.ts';
import type { TransferRun } from '../transferRun.ts';

/** An object, or one of its versions, on its way. */
export interface Piece {
  key: string;
  versionId?: string | undefined;
  destinationKey: string;
  /** What is at the destination, and is replaced only while it is the same; nothing when the key is free. */
  found: ObjectHead | undefined;
  prior: readonly TransferStep[];
}

/**
 * Copies an object to its place unless it has arrived there before, looks whether it is whole, and deletes the original where it
 * is to move. Answers the copy.
 */
export async function carryOver(_run: TransferRun, _piece: Piece, _note: NoteStep): Promise<ObjectHead> {
  throw new Error('To be built.');
}
