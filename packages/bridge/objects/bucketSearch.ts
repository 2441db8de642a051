import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';

/** A search for objects whose keys contain a text, in any case. */
export interface BucketSearch {
  pattern: string;
  /** Where to search, in this order; every bucket of the account unless given. */
  bucketNames?: string[] | undefined;
  /** 50 unless given. */
  maxResultsPerBucket?: number | undefined;
}

export interface FoundObject {
  bucketName: string;
  key: string;
  /** In bytes. */
  size: number;
  /** ISO 8601; empty when it is not known. */
  lastModified: string;
}

/** A bucket that could not be searched, and why. */
export interface SkippedBucket {
  bucketName: string;
  error: string;
}

export type BucketSearchReply =
  | {
      success: true;
      /** In the order in which they were found. */
      results: FoundObject[];
      skippedBuckets: SkippedBucket[];
      /** The search stopped early, since it had found as many as one search may. */
      globalLimitReached: boolean;
    }
  | Failure;

type BucketsReply =
  | {
      success: true;
      /** With the time of the buckets' creation in ISO 8601, which is empty when it is not known. */
      buckets: { name: string; creationDate: string }[];
    }
  | Failure;

/** Searching the keys of all buckets. A search ends the one before. */
export const bucketSearchRequests = {
  tier4SearchAcrossBuckets: request<BucketSearch, BucketSearchReply>('tier4:searchAcrossBuckets', 'reads'),
  tier4EndSearch: ask<Done>('tier4:endSearch', 'reads'),
  tier4ListAllBuckets: ask<BucketsReply>('tier4:listAllBuckets', 'reads'),
};
