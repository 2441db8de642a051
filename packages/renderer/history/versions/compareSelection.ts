import type { VersionRow } from '../../bucket-settings/index.ts';

/** Two versions of an object. */
export type ComparePair = readonly [older: VersionRow, newer: VersionRow];

/** Picks a version for the comparison, or leaves it out again. Of three, the one that was picked first goes. */
export function toggleCompareSelection(
  selection: readonly string[],
  { versionId, isDeleteMarker }: VersionRow,
): readonly string[] {
  if (isDeleteMarker) return selection;
  if (selection.includes(versionId)) return selection.filter((id) => id !== versionId);
  return [...selection, versionId].slice(-2);
}

/** The two picked versions, the older one first; undefined unless there are two. */
export function orderedComparePair(
  selection: readonly string[],
  newestFirst: readonly VersionRow[],
): ComparePair | undefined {
  const [newer, older] = newestFirst.filter(
    ({ versionId, isDeleteMarker }) => !isDeleteMarker && selection.includes(versionId),
  );
  return newer && older && [older, newer];
}

/** What somebody who opens the comparison will want to compare most likely. */
export function newestTwoVersionIds(newestFirst: readonly VersionRow[]): string[] {
  return newestFirst
    .filter(({ isDeleteMarker }) => !isDeleteMarker)
    .slice(0, 2)
    .map(({ versionId }) => versionId);
}
