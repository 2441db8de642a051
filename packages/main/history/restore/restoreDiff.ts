import { inPortions } from '../../async/inPortions.ts';
import type { SnapshotEntry, VersionSnapshot } from '../snapshot/versionSnapshot.ts';
import { mayLackVersions, type VersionRemoval } from './versionRemovals.ts';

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

/** What there is to do to bring a scope back to a moment, and which keys it leaves as they are. */
export interface RestoreDiff {
  toRestore: PlannedCopy[];
  /** The keys to restore that may have had a newer version at the moment, which was replaced for good. */
  outdated: string[];
  toDelete: PlannedDeletion[];
  /** Keys whose version from the moment may have been replaced for good. */
  overwritten: string[];
  /** Keys whose version from the moment may have been removed by a rule. */
  uncertain: string[];
  unchanged: number;
  unchangedFolderMarkers: number;
  alreadyAbsent: number;
}

/** Compares how a scope was at a moment with how it is now. */
export async function diffSnapshotToCurrent(
  { keys }: Pick<VersionSnapshot, 'keys'>,
  removals: readonly VersionRemoval[],
  today = Date.now(),
): Promise<RestoreDiff> {
  const diff: RestoreDiff = {
    toRestore: [],
    outdated: [],
    toDelete: [],
    overwritten: [],
    uncertain: [],
    unchanged: 0,
    unchangedFolderMarkers: 0,
    alreadyAbsent: 0,
  };
  await inPortions(keys, ([key, { past, now, oldest, isOverwritten }]) => {
    const present = now?.isDeleteMarker ? undefined : now;
    if (past && !past.isDeleteMarker) {
      const { versionId, size, eTag } = past;
      if (present?.versionId === versionId) {
        diff[key.endsWith('/') && !size ? 'unchangedFolderMarkers' : 'unchanged']++;
        return;
      }
      const hasSameContent = !!eTag && present?.eTag === eTag && present.size === size;
      diff.toRestore.push({ key, versionId, size, now, hasSameContent });
      if (isOverwritten && !hasSameContent) diff.outdated.push(key);
    } else if (isOverwritten) diff.overwritten.push(key);
    else if (!past && mayLackVersions(removals, key, today - oldest)) diff.uncertain.push(key);
    else if (present) diff.toDelete.push({ key, now: present });
    else diff.alreadyAbsent++;
  });
  return diff;
}
