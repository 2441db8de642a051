import type { ObjectVersion, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';

/** A version or a delete marker, as it is listed. */
export interface VersionRow extends ObjectVersion {
  key: string;
  /** "null" for what was written while the bucket kept no versions. */
  versionId: string;
  isDeleteMarker: boolean;
}

/** The history of one key among that of others which begin with it, the newest first. */
export function versionRowsForKey(
  { versions, deleteMarkers }: Pick<VersionPage, 'versions' | 'deleteMarkers'>,
  key: string,
): VersionRow[] {
  const toRows = (entries: ObjectVersion[], isDeleteMarker: boolean) =>
    entries.flatMap((entry) =>
      entry.key === key && entry.versionId
        ? { ...entry, key, versionId: entry.versionId, isDeleteMarker }
        : [],
    );
  return [...toRows(versions, false), ...toRows(deleteMarkers, true)].sort(byAge);
}

/** S3's times are whole seconds: of those that are equal, the latest entry is known. */
function byAge(one: VersionRow, other: VersionRow): number {
  if (one.isLatest !== other.isLatest) return one.isLatest ? -1 : 1;
  const [time = '', otherTime = ''] = [one.lastModified, other.lastModified];
  return time === otherTime ? 0 : time > otherTime ? -1 : 1;
}
