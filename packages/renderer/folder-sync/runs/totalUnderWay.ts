import type { FolderSyncProgress, GlobalSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isPulling, isSyncing } from '../profiles/standingOf.ts';
import type { SyncRuns } from '../useFolderSync.ts';

/**
 * How far all runs of these profiles are together, in both directions; nothing when no file is left to be moved. What is told
 * late of another account does not count.
 */
export function totalUnderWay(
  { globalProgress, progress }: Pick<SyncRuns, 'globalProgress' | 'progress'>,
  profiles: readonly FolderSyncProfile[],
): GlobalSyncProgress | undefined {
  const isOwn = ({ profileId }: FolderSyncProgress) => profiles.some(({ id }) => id === profileId);
  const pulls = progress.filter((run) => isPulling(run) && isOwn(run));
  const pushes = profiles.some(isSyncing) ? globalProgress : null;
  const sum = (of: keyof GlobalSyncProgress, ofPull: (run: FolderSyncProgress) => number) =>
    pulls.reduce((total, run) => total + ofPull(run), pushes?.[of] ?? 0);
  const total = {
    totalFiles: sum('totalFiles', ({ filesTotal }) => filesTotal),
    completedFiles: sum('completedFiles', ({ filesDone }) => filesDone),
    totalBytes: sum('totalBytes', ({ bytesTotal }) => bytesTotal),
    transferredBytes: sum('transferredBytes', ({ bytesDone }) => bytesDone),
    activeProfileCount: sum('activeProfileCount', () => 1),
    // How fast a pull is, nobody tells.
    bytesPerSecond: pulls.length > 0 ? 0 : (pushes?.bytesPerSecond ?? 0),
    estimatedSecondsRemaining: pulls.length > 0 ? 0 : (pushes?.estimatedSecondsRemaining ?? 0),
  };
  return total.completedFiles < total.totalFiles ? total : undefined;
}
