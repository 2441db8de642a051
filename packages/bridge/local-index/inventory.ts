import { ask, event, request } from '../declare.ts';
import type { Done, Failure, Removed } from '../failure.ts';
import type { KeySearchHit, ListedObject } from '../objects/browsing.ts';
import type { InventoryFilter } from './inventoryFilter.ts';

/** One version of an object, as the report has it. What the report does not tell is missing. Times are in milliseconds. */
export interface InventoryObjectRow {
  key: string;
  /** Empty when the report names none. */
  versionId: string;
  size?: number | undefined;
  lastModified?: number | undefined;
  storageClass?: string | undefined;
  etag?: string | undefined;
  isLatest: 0 | 1;
  isDeleteMarker: 0 | 1;
  encryptionStatus?: string | undefined;
}

/** An attempt to read a report in. */
export interface InventoryRun {
  id: string;
  bucket: string;
  /** Of the bucket's inventory configuration. */
  inventoryId: string;
  manifestKey?: string | undefined;
  /** When S3 began the report. */
  manifestCreationTimestamp?: number | undefined;
  startedAt: number;
  completedAt?: number | undefined;
  objectCount?: number | undefined;
  totalBytes?: number | undefined;
  status: 'running' | 'success' | 'failed' | 'cancelled';
  error?: string | undefined;
  /** What the report tells of each object. */
  fields?: string[] | undefined;
  /** The report lists only keys that begin so. */
  prefix: string;
}

export interface InventoryBucketStats {
  objectCount: number;
  totalBytes: number;
  byStorageClass: { storageClass: string; count: number; bytes: number }[];
  lastSuccessfulRunAt?: number | undefined;
  lastSuccessfulRunId?: string | undefined;
}

/** How old what the index knows of a bucket is. Times are in milliseconds. */
export interface LocalIndexStatus {
  indexed: boolean;
  /** The moment that the index describes. */
  updatedAt?: number | undefined;
  /** Whether that is the report's own time, or only when it was read in. */
  updatedAtBasis?: 'report' | 'ingest' | undefined;
  ingestedAt?: number | undefined;
  objectCount?: number | undefined;
  ageMs?: number | undefined;
  fresh: boolean;
  freshForMs: number;
  /** Only keys that begin so are in the index. */
  prefix?: string | undefined;
  /** This program has changed the bucket since. */
  changedSince?: boolean | undefined;
}

interface IndexedKeyHit extends KeySearchHit {
  storageClass?: string | undefined;
}

export interface KeySearchRequest {
  bucket: string;
  pattern: string;
  prefix?: string | undefined;
  limit?: number | undefined;
  /** Answers also from an index that is no longer fresh. */
  allowStale?: boolean | undefined;
}

export type KeySearchResult =
  | {
      success: true;
      /** Whether the index has answered; else only the bucket itself can. */
      indexed: boolean;
      status: LocalIndexStatus;
      results: IndexedKeyHit[];
      /** Three fields only of the index: how many keys match, whether there are even more, and how long it took. */
      totalMatched?: number;
      countCapped?: boolean;
      latencyMs?: number;
      listRequests: 0;
    }
  | (Failure & { indexed: false; results: []; listRequests: 0 });

/** Where an inventory's reports arrive. */
export interface InventoryIngestParams {
  sourceBucket: string;
  inventoryId: string;
  destination: { bucket: string; prefix?: string | undefined; format?: string | undefined };
  region?: string | undefined;
}

type InventoryName = Pick<InventoryIngestParams, 'sourceBucket' | 'inventoryId'>;

export interface InventorySearchRequest {
  bucket: string;
  /** Every row of the bucket unless given. */
  filter?: InventoryFilter | undefined;
  limit?: number | undefined;
  offset?: number | undefined;
  /** By the key unless given. */
  orderBy?: 'key' | 'size' | 'lastModified' | undefined;
  orderDir?: 'asc' | 'desc' | undefined;
}

/** One page of a folder from the index, when the bucket is in it. */
export type IndexListing =
  | { success: true; indexed: false; objects: ListedObject[] }
  | {
      success: true;
      indexed: true;
      objects: ListedObject[];
      isTruncated: boolean;
      nextContinuationToken?: string | undefined;
      /** The bucket's. */
      region?: string | undefined;
      /** Of the whole folder. */
      totalChildren: number;
      /** In milliseconds since 1970. */
      indexUpdatedAt: number;
      latencyMs: number;
    }
  | Failure;

/** The index of buckets' objects on this computer, made from S3 Inventory reports. */
export const inventoryRequests = {
  inventoryListIndexedBuckets: ask<
    { success: true; buckets: { bucket: string; objectCount: number; totalBytes: number }[] } | Failure
  >('inventory:listIndexedBuckets', 'reads'),
  inventoryIndexStatus: request<{ bucket: string }, { success: true; status: LocalIndexStatus } | Failure>(
    'inventory:indexStatus',
    'reads',
  ),
  inventoryGetStaleBuckets: ask<{ success: true; stale: StaleIndex[] } | Failure>(
    'inventory:getStaleBuckets',
    'reads',
  ),
  inventoryGetBucketStats: request<
    { bucket: string },
    { success: true; stats: InventoryBucketStats } | Failure
  >('inventory:getBucketStats', 'reads'),
  inventoryBrowse: request<
    { bucket: string; prefix?: string; continuationToken?: string; maxKeys?: number },
    IndexListing
  >('inventory:browse', 'reads'),
  inventorySearch: request<
    InventorySearchRequest,
    { success: true; totalMatched: number; rows: InventoryObjectRow[] } | Failure
  >('inventory:search', 'reads'),
  inventorySearchKeys: request<KeySearchRequest, KeySearchResult>('inventory:searchKeys', 'reads'),
  inventoryListRuns: request<
    { bucket: string; limit?: number | undefined },
    { success: true; runs: InventoryRun[] } | Failure
  >('inventory:listRuns', 'reads'),
  /** Begins to read the newest report in, and answers at once. */
  inventoryStartIngest: request<InventoryIngestParams, { success: true; runId: string } | Failure>(
    'inventory:startIngest',
    'changes',
  ),
  inventoryCancelIngest: request<InventoryName, Done>('inventory:cancelIngest', 'stops'),
  inventoryIsIngestRunning: request<InventoryName, { success: true; running: boolean }>(
    'inventory:isIngestRunning',
    'reads',
  ),
  /** Forgets the rows of a bucket; its runs stay. */
  inventoryClearBucket: request<{ bucket: string }, Removed>('inventory:clearBucket', 'reads'),
  inventoryResetIndex: ask<Done>('inventory:resetIndex', 'reads'),
};

export interface InventoryProgress {
  runId: string;
  bucket: string;
  inventoryId: string;
  phase: 'discover' | 'manifest' | 'download' | 'insert' | 'done' | 'error';
  message?: string;
  filesDone?: number;
  filesTotal?: number;
  bytesDownloaded?: number;
  bytesTotal?: number;
  /** From 0 to 1. */
  fraction?: number;
  insertedRows?: number;
  error?: string;
}

/** A bucket whose index is a day old or older. Times are in milliseconds. */
export interface StaleIndex {
  bucket: string;
  lastSuccessfulRunAt?: number | null;
  ageMs?: number | null;
  objectCount: number;
}

export const inventoryEvents = {
  onInventoryProgress: event<InventoryProgress>('inventory:progress'),
  onInventoryStaleIndexes: event<{ stale: StaleIndex[] }>('inventory:staleIndexes'),
};
