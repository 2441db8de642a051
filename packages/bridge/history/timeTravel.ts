import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** A bucket, or what is under a prefix of it. */
export interface HistoryScope {
  bucketName: string;
  prefix?: string | undefined;
}

/** A scope as it was at a moment. */
export interface Moment extends HistoryScope {
  /** ISO text. */
  timestamp: string;
}

/** How much of the history was read. */
export interface HistoryScan {
  /** Versions and delete markers. */
  totalScanned: number;
  /** There were too many versions to read them all. */
  truncated: boolean;
}

/** What has changed within one hour. All times are ISO texts in UTC. */
export interface ChangeWindow {
  start: string;
  /** Just before the first of these changes. */
  checkpointBefore: string;
  versionWrites: number;
  deletions: number;
  objectCount: number;
  /** The first few objects that have changed. */
  sampleKeys: string[];
}

/** A folder that held something at a moment. */
export interface PastFolder {
  key: string;
  /** The key without the prefix. */
  displayName: string;
}

/** An object as it was at a moment. */
export interface PastObject extends PastFolder {
  versionId: string;
  /** In bytes. */
  size?: number | undefined;
  storageClass?: string | undefined;
  /** ISO text in UTC. */
  lastModified?: string | undefined;
}

/** One level of a bucket at a moment: its first entries, and how many there are. */
export interface PastFolderView extends HistoryScan {
  folders: PastFolder[];
  folderCount: number;
  objects: PastObject[];
  objectCount: number;
}

/** Versioned buckets as they were at an earlier moment. */
export const timeTravelRequests = {
  /** The hours in which something was written or deleted, the newest first. */
  timeTravelListTimeline: request<
    HistoryScope & { lookbackDays?: number | undefined },
    Answer<HistoryScan & { windows: ChangeWindow[] }>
  >('timeTravel:listTimeline', 'reads'),
  timeTravelListAtTimestamp: request<Moment & { delimiter?: string | undefined }, Answer<PastFolderView>>(
    'timeTravel:listAtTimestamp',
    'reads',
  ),
};
