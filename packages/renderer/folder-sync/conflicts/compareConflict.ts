import type { ConflictPreview, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { compareInBackground, type TextComparison } from '../../history/index.ts';

/** Both sides of a conflict as they are shown. */
export interface ShownConflict {
  conflict: SyncConflict;
  preview: ConflictPreview;
  /** Only when both sides are texts. */
  comparison: TextComparison | undefined;
}

/** Finds the lines in which the sides differ. */
export async function compareConflict(
  conflict: SyncConflict,
  preview: ConflictPreview,
): Promise<ShownConflict> {
  const { localText, remoteText } = preview;
  const comparison =
    localText && remoteText
      ? await compareInBackground({
          older: new Blob([localText]),
          newer: new Blob([remoteText]),
          fromLabel: 'Local',
          toLabel: 'S3',
        })
      : undefined;
  return { conflict, preview, comparison };
}
