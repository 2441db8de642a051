/*
 * Builds the text of a report from the store and returns it; writing it anywhere is up to the
 * caller. Both formats begin with the same file results.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { csvCell } from '../../text/csvCell.ts';
import type { SyncStore } from '../store/syncStore.ts';

/** What has become of a profile's files: as a table, or with all else that is known of its runs. */
export function syncReport(
  { history, conflicts }: Pick<SyncStore, 'history' | 'conflicts'>,
  profile: FolderSyncProfile,
  format: 'csv' | 'json',
): string {
  const files = history.getSyncFileHistory(profile.id, undefined, 5000);
  if (format === 'json') {
    const report = {
      exportedAt: new Date().toISOString(),
      profile,
      history: history.getSyncHistory(profile.id, 100),
      files,
      conflicts: conflicts.listConflictsForProfile(profile.id),
    };
    return JSON.stringify(report, null, 2);
  }
  // The order of the cells has to match `titles` below, as nothing else ties the two together.
  const rows = files.map(({ recordedAt, syncHistoryId, relPath, action, status, bytes, errorMessage }) => [
    new Date(recordedAt).toISOString(),
    ...[syncHistoryId, relPath, action, status, bytes, errorMessage],
  ]);
  const titles = ['recordedAt', 'runId', 'path', 'action', 'status', 'bytes', 'error'];
  // The titles go through `csvCell` like the rows. A profile without file results gives the line
  // of titles alone.
  return [titles, ...rows].map((row) => row.map(csvCell).join(',')).join('\n');
}
