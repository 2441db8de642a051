import type { ListObjectVersionsCommandOutput, ObjectVersion, S3Client } from '@aws-sdk/client-s3';
import type { HistoryScan, HistoryScope } from '@corvane/bridge/history/timeTravel.ts';
import { scanVersions } from './scanVersions.ts';

/** What a key was at the moment. */
export interface SnapshotEntry {
  state: 'version' | 'deleted';
  /** "null" for what was written while the bucket kept no versions. */
  versionId: string;
  /** Of versions, in bytes. */
  size?: number | undefined;
  storageClass?: string | undefined;
  /** With its quotes. */
  eTag?: string | undefined;
  /** In milliseconds since 1970. */
  lastModified: number;
}

/** What a key is now. */
export interface LiveState {
  versionId: string;
  /** Of versions, in bytes. */
  size?: number | undefined;
  /** Of versions, with its quotes. */
  eTag?: string | undefined;
  /** In milliseconds since 1970. */
  lastModified: number;
  isDeleteMarker: boolean;
}

/** A bucket or a folder at a moment and now, by key. */
export interface VersionSnapshot extends SnapshotKeys, HistoryScan {}

interface SnapshotKeys {
  /** Keys that had a version or a delete marker by then. */
  entries: Map<string, SnapshotEntry>;
  current: Map<string, LiveState>;
  /** When the oldest entry was written that each key still has, in milliseconds since 1970. */
  oldest: Map<string, number>;
  /**
   * Keys that were written after the moment while the bucket kept no versions: what they held before, perhaps at the moment,
   * is gone.
   */
  overwritten: Set<string>;
}

/** Reads the history of a scope, and tells how it was at a moment, in milliseconds since 1970. */
export async function buildSnapshot(
  client: () => S3Client,
  scope: HistoryScope,
  targetTime: number,
  mostEntries?: number,
): Promise<VersionSnapshot> {
  const keys: SnapshotKeys = {
    entries: new Map(),
    current: new Map(),
    oldest: new Map(),
    overwritten: new Set(),
  };
  const scan = await scanVersions(
    client,
    scope,
    (page) => foldVersionsIntoSnapshot(keys, page, targetTime),
    mostEntries,
  );
  return { ...keys, ...scan };
}

/** Adds a page of versions and delete markers to what is known from the pages before it. */
export function foldVersionsIntoSnapshot(
  { entries, current, oldest, overwritten }: SnapshotKeys,
  { Versions = [], DeleteMarkers = [] }: Pick<ListObjectVersionsCommandOutput, 'Versions' | 'DeleteMarkers'>,
  targetTime: number,
): void {
  const add = (entry: ObjectVersion, state: SnapshotEntry['state']) => {
    const { Key: key, VersionId: versionId, IsLatest } = entry;
    if (!key || !versionId) return;
    const lastModified = entry.LastModified?.getTime() ?? 0;
    const found = { versionId, size: entry.Size, eTag: entry.ETag, lastModified };
    if (IsLatest) current.set(key, { ...found, isDeleteMarker: state === 'deleted' });
    oldest.set(key, Math.min(lastModified, oldest.get(key) ?? lastModified));
    if (lastModified > targetTime) {
      if (versionId === 'null') overwritten.add(key);
      return;
    }
    const winner = entries.get(key);
    // S3 tells whole seconds, and the newest first. But a page names its versions before its delete markers.
    if (winner && (IsLatest ? winner.lastModified > lastModified : winner.lastModified >= lastModified))
      return;
    entries.set(key, { ...found, state, storageClass: entry.StorageClass });
  };
  for (const version of Versions) add(version, 'version');
  for (const marker of DeleteMarkers) add(marker, 'deleted');
}
