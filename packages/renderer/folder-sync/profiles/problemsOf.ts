import { inConflictText } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncError } from '@corvane/bridge/folder-sync/events.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { SyncNews } from './standingOf.ts';

/** What went wrong with a profile, each thing once. Its plan and its conflicts are shown by themselves. */
export function problemsOf(
  profile: FolderSyncProfile,
  { plan, conflicts }: Pick<SyncNews, 'plan' | 'conflicts'>,
  errors: readonly FolderSyncError[],
): string[] {
  const summary = profile.lastSyncError ?? '';
  // What was wrong before the last run is over.
  if (profile.lastSyncStatus === 'success' && !summary) return [];
  const ofPlan = plan && summary;
  const ofRun =
    conflicts.length === 0
      ? summary
      : summary
          .split(', ')
          .filter((part) => !part.endsWith(inConflictText))
          .join(', ');
  const told = [ofRun, ...errors.map(({ message }) => message)];
  return [...new Set(told)].filter((text) => text && text !== ofPlan);
}
