import { ask, event, request } from '../declare.ts';
import type { Failure } from '../failure.ts';
import type { ListedObject } from '../objects/browsing.ts';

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
  inventoryListIndexedBuckets: ask('inventory:listIndexedBuckets', 'reads'),
  inventoryIndexStatus: request('inventory:indexStatus', 'reads'),
  inventoryGetStaleBuckets: ask('inventory:getStaleBuckets', 'reads'),
  inventoryGetBucketStats: request('inventory:getBucketStats', 'reads'),
  inventoryBrowse: request<
    { bucket: string; prefix?: string; continuationToken?: string; maxKeys?: number },
    IndexListing
  >('inventory:browse', 'reads'),
  inventorySearch: request('inventory:search', 'reads'),
  inventorySearchKeys: request('inventory:searchKeys', 'reads'),
  inventoryListRuns: request('inventory:listRuns', 'reads'),
  inventoryStartIngest: request('inventory:startIngest', 'changes'),
  inventoryCancelIngest: request('inventory:cancelIngest', 'stops'),
  inventoryIsIngestRunning: request('inventory:isIngestRunning', 'reads'),
  inventoryClearBucket: request('inventory:clearBucket', 'reads'),
  inventoryResetIndex: ask('inventory:resetIndex', 'reads'),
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
