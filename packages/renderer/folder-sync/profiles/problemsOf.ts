import { inConflictText } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { ToldError } from '../useFolderSync.ts';
import type { SyncNews } from './standingOf.ts';

/** What went wrong with a profile, each thing once. Its plan and its conflicts are shown by themselves. */
export function problemsOf(
  profile: FolderSyncProfile,
  { plan, conflicts, pullProblems }: Pick<SyncNews, 'plan' | 'conflicts' | 'pullProblems'>,
  errors: readonly ToldError[],
): string[] {
  const summary = profile.lastSyncError ?? '';
  const isInStep = profile.lastSyncStatus === 'success' && !summary;
  const ofPlan = plan && summary;
  const ofRun =
    conflicts.length === 0
      ? summary
      : summary
          .split(', ')
          .filter((part) => !part.endsWith(inConflictText))
          .join(', ');
  // What was wrong before the last upload is over.
  const lasting = errors.filter(({ lastSyncAt }) => !isInStep || lastSyncAt === profile.lastSyncAt);
  const told = [ofRun, ...lasting.map(({ message }) => message), ...pullProblems];
  return [...new Set(told)].filter((text) => text && text !== ofPlan);
}
