import type { UploadEnd, UploadResult } from './uploads.ts';

/** What the main process says of an upload that the user has cancelled. */
const canceledByUser = 'Upload canceled by user';

/** How an upload with this result stands. */
export function endOfUpload(result: UploadResult): UploadEnd {
  const { success, skipped, paused, manuallyCanceled, error } = result;
  if (skipped) return 'skipped';
  if (success) return 'completed';
  if (paused) return 'paused';
  return (manuallyCanceled ?? error === canceledByUser) ? 'canceled' : 'error';
}

/** How many uploads have ended how. */
export function countEnds(results: readonly UploadResult[]): Record<UploadEnd, number> {
  const counts = { completed: 0, skipped: 0, paused: 0, canceled: 0, error: 0 };
  for (const result of results) counts[endOfUpload(result)]++;
  return counts;
}
