import { inConflictText } from '@corvane/bridge/folder-sync/conflicts.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { FolderSync } from '../folderSync.ts';

/** What a profile's last run has told, with the number of files that are still in conflict. */
export function rewriteConflictSummary(summary: string | null, open: number): string | null {
  const isOfConflicts = (segment: string) => /^\d+ /.test(segment) && segment.endsWith(` ${inConflictText}`);
  const segments = summary?.split(', ') ?? [];
  const first = segments.findIndex(isOfConflicts);
  if (first < 0) return summary;
  const kept = segments.flatMap((segment, index) => {
    if (!isOfConflicts(segment)) return segment;
    return index === first && open > 0 ? `${open} ${inConflictText}` : [];
  });
  return kept.join(', ') || null;
}

/** Never fails: the next run writes a new summary. */
export function refreshConflictSummary({ store, engine }: Pick<FolderSync, 'store' | 'engine'>, id: string) {
  try {
    const { lastSyncError = null } = store.profiles.getProfile(id) ?? {};
    const summary = rewriteConflictSummary(lastSyncError, store.conflicts.countConflicts(id).total);
    if (summary !== lastSyncError) engine.updateProfile(id, { lastSyncError: summary });
  } catch (error) {
    console.error(`[folderSyncEngine] Failed to refresh conflict summary for ${id}:`, messageOf(error));
  }
}
