import type { NoncurrentVersion, VersionEvidence } from './evidence.ts';

/** One line of a list of versions. A delete marker has neither a size nor a storage class. */
export interface VersionEntry {
  key: string;
  isLatest: boolean;
  lastModifiedMs: number | undefined;
  size: number;
  storageClass?: string | undefined;
  deleteMarker: boolean;
}

/**
 * Tells old versions and useless delete markers in a list that may be `truncated`. The history of its last key is incomplete
 * then, and tells nothing.
 */
export function buildVersionEvidence(
  entries: readonly VersionEntry[],
  truncated: boolean,
  incompleteKey: string | undefined,
): VersionEvidence {
  const noncurrent: NoncurrentVersion[] = [];
  const expiredDeleteMarkers: VersionEvidence['expiredDeleteMarkers'] = [];
  for (const [key, history] of Map.groupBy(entries, (entry) => entry.key)) {
    if (truncated && key === incompleteKey) continue;
    const newestFirst = history.toSorted(
      (one, other) =>
        Number(other.isLatest) - Number(one.isLatest) ||
        (other.lastModifiedMs ?? 0) - (one.lastModifiedMs ?? 0),
    );
    const [newest] = newestFirst;
    if (newestFirst.length === 1 && newest?.isLatest && newest.deleteMarker) {
      expiredDeleteMarkers.push({ key });
      continue;
    }
    newestFirst.forEach(({ isLatest, deleteMarker, size, storageClass }, place) => {
      if (isLatest || deleteMarker) return;
      // It stopped being current when the next one came.
      noncurrent.push({
        key,
        size,
        storageClass,
        noncurrentSinceMs: newestFirst[place - 1]?.lastModifiedMs,
      });
    });
  }
  return { versionsScanned: entries.length, truncated, noncurrent, expiredDeleteMarkers };
}
