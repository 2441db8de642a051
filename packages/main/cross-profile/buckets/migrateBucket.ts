import type { TransferRun } from '../transferRun.ts';

/** Makes the destination bucket unless there is one, and copies the chosen settings of the source bucket. Can be repeated. */
export async function prepareDestinationBucket(_run: TransferRun): Promise<void> {
  throw new Error('To be built.');
}

/** Deletes the source bucket when nothing at all is left in it; otherwise, or when that is refused, the user is told. */
export async function removeEmptiedBucket(_run: TransferRun, _failedObjects: number): Promise<void> {
  throw new Error('To be built.');
}
