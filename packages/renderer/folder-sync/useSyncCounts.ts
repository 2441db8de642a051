import { needsAttention } from './profiles/standingOf.ts';
import { useFolderSyncProfiles, useSyncRuns } from './useFolderSync.ts';

/** How many of the signed-in account's folders are synced now, want the user, or are paused; nothing until that is known. */
export function useSyncCounts(): { running: number; attention: number; paused: number } | undefined {
  const reading = useFolderSyncProfiles();
  const runs = useSyncRuns(({ progress, pullProblems }) => ({ progress, pullProblems }));
  if (!reading.isSuccess) return undefined;
  const known = reading.data;
  const { profiles } = known;
  return {
    running: runs?.progress.length ?? 0,
    attention: profiles.filter((profile) => needsAttention(profile, known, runs?.pullProblems ?? [])).length,
    paused: profiles.filter(({ enabled }) => !enabled).length,
  };
}
