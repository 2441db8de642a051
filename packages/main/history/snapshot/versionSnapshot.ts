import type { ListObjectVersionsCommandOutput, ObjectVersion, S3Client } from '@aws-sdk/client-s3';
import type { HistoryScan, HistoryScope } from '@corvane/bridge/history/timeTravel.ts';
import { scanVersions } from './scanVersions.ts';

/** A version or a delete marker. */
export interface SnapshotEntry {
  /** "null" for what was written while the bucket kept no versions. */
  versionId: string;
  isDeleteMarker: boolean;
  /** Of versions, in bytes. */
  size: number | undefined;
  storageClass: string | undefined;
  /** With its quotes. */
  eTag: string | undefined;
  /** In milliseconds since 1970. */
  lastModified: number;
}

/** What is known of a key. */
interface KeyHistory {
  /** What it was at the moment. Nothing where no entry is as old as that. */
  past: SnapshotEntry | undefined;
  /** Its latest entry. */
  now: SnapshotEntry | undefined;
  /** When its oldest entry was written, in milliseconds since 1970. */
  oldest: number;
  /**
   * It was written after the moment while the bucket kept no versions: what it held before, perhaps at the moment, is gone.
   */
  isOverwritten: boolean;
}

/** All keys of a bucket or a folder that have a history, at a moment and now. */
export interface VersionSnapshot extends HistoryScan {
  keys: Map<string, KeyHistory>;
}

/** Reads the history of a scope, and tells how it was at a moment, in milliseconds since 1970. */
export async function buildSnapshot(
  client: () => S3Client,
  scope: HistoryScope,
  targetTime: number,
  mostEntries?: number,
): Promise<VersionSnapshot> {
  const keys: VersionSnapshot['keys'] = new Map();
  const add = (page: VersionPage) => foldVersionsIntoSnapshot(keys, page, targetTime);
  const scan = await scanVersions(client, scope, add, mostEntries);
  return { keys, ...scan };
}

/** Tells what there was in a scope at a moment, object by object. Unlike a snapshot, it keeps nothing of a long history. */
export async function readPast(
  client: () => S3Client,
  scope: HistoryScope,
  targetTime: number,
  onObject: (key: string, version: SnapshotEntry) => void,
): Promise<HistoryScan> {
  const keys: VersionSnapshot['keys'] = new Map();
  const tell = (unfinishedKey?: string) => {
    for (const [key, { past }] of keys) {
      if (key === unfinishedKey) continue;
      if (past && !past.isDeleteMarker) onObject(key, past);
      keys.delete(key);
    }
  };
  const scan = await scanVersions(client, scope, (page) => {
    foldVersionsIntoSnapshot(keys, page, targetTime);
    // The next page may have more of this one's history.
    tell(page.NextKeyMarker);
  });
  tell();
  return scan;
}

type VersionPage = Pick<ListObjectVersionsCommandOutput, 'Versions' | 'DeleteMarkers'>;

/** Adds a page of versions and delete markers to what is known from the pages before it. */
export function foldVersionsIntoSnapshot(
  keys: VersionSnapshot['keys'],
  { Versions = [], DeleteMarkers = [] }: VersionPage,
  targetTime: number,
): void {
  // The versions of a key follow each other, and to find it again would take longer than all else.
  let [key, history]: [string?, KeyHistory?] = [];
  const add = (entry: ObjectVersion, isDeleteMarker: boolean) => {
    const { Key, VersionId: versionId, IsLatest, Size: size, StorageClass: storageClass, ETag: eTag } = entry;
    if (!Key || !versionId) return;
    const lastModified = entry.LastModified?.getTime() ?? 0;
    if (!history || Key !== key) {
      key = Key;
      history = keys.get(Key) ?? {
        past: undefined,
        now: undefined,
        oldest: lastModified,
        isOverwritten: false,
      };
      keys.set(Key, history);
    }
    const found = { versionId, isDeleteMarker, size, storageClass, eTag, lastModified };
    if (IsLatest) history.now = found;
    const { past, now } = history;
    if (lastModified < history.oldest) history.oldest = lastModified;
    if (lastModified > targetTime) history.isOverwritten ||= versionId === 'null';
    // S3 tells the newest first, which says more than the times: those are whole seconds, and of an upload in parts that of its
    // beginning. But a page names its versions before its delete markers.
    else if (
      IsLatest ||
      !past ||
      (past !== now && past.isDeleteMarker !== isDeleteMarker && past.lastModified < lastModified)
    )
      history.past = found;
  };
  for (const version of Versions) add(version, false);
  for (const marker of DeleteMarkers) add(marker, true);
}
