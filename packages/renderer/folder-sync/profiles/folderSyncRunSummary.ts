/*
 * Joins the status and counts of one run into a single line, for which downloads and renames count
 * only when there were some.
 */
import type { SyncHistoryEntry } from '@corvane/bridge/folder-sync/history.ts';
import { formatCount } from '../../text/formatNumbers.ts';

/** What a run has done, as in "success · 3 up · 0 deleted · 0 conflicts". */
export function folderSyncRunSummary({
  status,
  uploads,
  downloads,
  renames,
  deletes,
  conflicts,
}: Pick<SyncHistoryEntry, 'status' | 'uploads' | 'downloads' | 'renames' | 'deletes' | 'conflicts'>): string {
  // The empty arrays drop their part together with its separator: 2 downloads and no renames give
  // "success · 0 up · 2 down · 0 deleted · 0 conflicts".
  return [
    status,
    `${formatCount(uploads)} up`,
    ...(downloads > 0 ? [`${formatCount(downloads)} down`] : []),
    ...(renames > 0 ? [`${formatCount(renames)} renamed`] : []),
    `${formatCount(deletes)} deleted`,
    `${formatCount(conflicts)} conflicts`,
  ].join(' · ');
}
