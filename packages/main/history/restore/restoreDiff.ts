import { inPortions } from '../../inPortions.ts';
import type { SnapshotEntry, VersionSnapshot } from '../snapshot/versionSnapshot.ts';
import { daysUntilRemoval, type VersionRemoval } from './versionRemovals.ts';

/** A key that gets back a past version. */
export interface PlannedCopy {
  key: string;
  versionId: string;
  /** In bytes. */
  size?: number | undefined;
  /** What this is copied over; nothing where the key has no latest entry. */
  now: SnapshotEntry | undefined;
  hasSameContent: boolean;
}

/** A key that did not exist at the moment. */
export interface PlannedDeletion {
  key: string;
  now: SnapshotEntry;
}

/** What there is to do to bring a scope back to a moment. */
export interface RestoreDiff {
  toRestore: PlannedCopy[];
  toDelete: PlannedDeletion[];
  unchanged: number;
  unchangedFolderMarkers: number;
  alreadyAbsent: number;
  /** Keys whose past versions may have been removed by rules, the first of them after so many days. */
  uncertain: { keys: string[]; afterDays: number };
  /** Of the keys that get back a past version, those that may have had a newer one, which was replaced for good. */
  outdated: string[];
  /** Keys without a past version whose content from before may have been replaced for good. */
  overwritten: string[];
}

/** Compares how a scope was at a moment with how it is now. */
export async function diffSnapshotToCurrent(
  { keys }: Pick<VersionSnapshot, 'keys'>,
  removals: readonly VersionRemoval[],
  today = Date.now(),
): Promise<RestoreDiff> {
  const diff: RestoreDiff = {
    toRestore: [],
    toDelete: [],
    unchanged: 0,
    unchangedFolderMarkers: 0,
    alreadyAbsent: 0,
    uncertain: { keys: [], afterDays: Number.POSITIVE_INFINITY },
    outdated: [],
    overwritten: [],
  };
  await inPortions(keys, ([key, { past, now, oldest, isOverwritten }]) => {
    const isThere = now && !now.isDeleteMarker;
    if (past && !past.isDeleteMarker) {
      const { versionId, size, eTag } = past;
      if (!isThere || now.versionId !== versionId) {
        const hasSameContent = !!isThere && !!eTag && now.eTag === eTag && now.size === size;
        diff.toRestore.push({ key, versionId, size, now, hasSameContent });
        if (isOverwritten && !hasSameContent) diff.outdated.push(key);
      } else if (key.endsWith('/') && !size) diff.unchangedFolderMarkers++;
      else diff.unchanged++;
      return;
    }
    const afterDays = past ? undefined : daysUntilRemoval(removals, key, today - oldest);
    if (isOverwritten) diff.overwritten.push(key);
    else if (afterDays !== undefined) {
      diff.uncertain.keys.push(key);
      diff.uncertain.afterDays = Math.min(diff.uncertain.afterDays, afterDays);
    } else if (isThere) diff.toDelete.push({ key, now });
    else diff.alreadyAbsent++;
  });
  return diff;
}
