import type { TransferItem } from '../transferItem.ts';
import type { Side } from '../transferRun.ts';

/** The histories of a folder, page by page: each key comes once, as a whole. */
export function listHistories(_source: Side, _after: string | undefined): AsyncGenerator<TransferItem[]> {
  throw new Error('To be built.');
}

/** The history of one key; empty when it has none. */
export async function readHistory(_source: Side, _key: string): Promise<TransferItem['versions'] & object> {
  throw new Error('To be built.');
}

/** Fails unless the destination keeps versions. */
export async function requireVersioning(_destination: Side): Promise<void> {
  throw new Error('To be built.');
}
