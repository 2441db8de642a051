import type { S3Client } from '@aws-sdk/client-s3';
import type { HistoryScan, HistoryScope } from '@corvane/bridge/history/timeTravel.ts';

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
  isDeleteMarker: boolean;
}

/** A bucket or a folder at a moment and now, by key. */
export interface VersionSnapshot extends HistoryScan {
  /** Keys that had a version or a delete marker by then. */
  entries: Map<string, SnapshotEntry>;
  current: Map<string, LiveState>;
  /** When the oldest entry was written that each key still has, in milliseconds since 1970. */
  oldest: Map<string, number>;
}

/** Reads the history of a scope, and tells how it was at a moment, in milliseconds since 1970. */
export async function buildSnapshot(
  _client: () => S3Client,
  _scope: HistoryScope,
  _targetTime: number,
): Promise<VersionSnapshot> {
  throw new Error('To be built');
}
