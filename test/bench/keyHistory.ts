import type { StoredObject } from './bucket.ts';

/** A computed folder in a bucket that keeps versions. */
export interface FolderWithHistory {
  keys: number;
  /**
   * What each key was before, the newest first and an hour apart: "vdv" is a version, a delete marker and the first version.
   */
  past: string;
}

/** A version or a delete marker, as a listing tells it. */
export interface HistoryEntry {
  versionId: string;
  element: 'Version' | 'DeleteMarker';
  /** What follows the key. */
  listed: string;
}

const hour = 3_600_000;

/** The object that all keys of such a folder have in common. */
export function withHistory(object: StoredObject, past: string): StoredObject {
  const history = Array.from(`v${past}`, (kind, index): HistoryEntry => {
    // As long as those of S3.
    const versionId = `${past.length + 1 - index}`.padStart(32, 'version.');
    const head = `<VersionId>${versionId}</VersionId><IsLatest>${index === 0}</IsLatest>`;
    const time = new Date(object.lastModified.getTime() - index * hour).toISOString();
    if (kind === 'd')
      return { versionId, element: 'DeleteMarker', listed: `${head}<LastModified>${time}</LastModified>` };
    const listed = object.listed.replace(object.lastModified.toISOString(), time);
    return { versionId, element: 'Version', listed: head + listed };
  });
  return { ...object, history };
}

/** The newest first. An object without a history is its only version, called "null". */
export function historyOf({ history, listed }: StoredObject): readonly HistoryEntry[] {
  if (history) return history;
  const head = '<VersionId>null</VersionId><IsLatest>true</IsLatest>';
  return [{ versionId: 'null', element: 'Version', listed: head + listed }];
}
