import type { SavedAccount } from '../connections/savedCredentials.ts';
import { request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** The buckets of one saved account, or why they could not be listed. */
export interface AccountBuckets {
  accountId: string;
  label: string;
  authMethod: SavedAccount['authMethod'];
  region: string;
  buckets: string[] | null;
  error: string | null;
}

/** A key that a search across accounts has found. */
export interface AccountSearchHit {
  accountId: string;
  accountLabel: string;
  bucketName: string;
  key: string;
  size: number;
  /** ISO text in UTC; empty when unknown. */
  lastModified: string;
  /** Where the bucket is, when S3 was asked. */
  region?: string;
  /** The bucket was not asked: the hit is from the index on this computer. */
  source?: 'local-index';
}

/** What a search found in one account, and what it left out. */
export interface AccountSearch {
  accountId: string;
  accountLabel: string;
  results: AccountSearchHit[];
  skippedBuckets: { bucketName: string; error: string }[];
  scannedObjects: number;
  /** Buckets in which more keys remained when a limit was reached. */
  truncatedBuckets: string[];
  /** `updatedAt` is the time that the index tells of, in milliseconds. */
  indexedBuckets: { bucketName: string; updatedAt: number | null; matched: number }[];
  listRequests: number;
  /** The account could not be searched at all. */
  error?: string;
}

interface Accounts {
  accounts: { id: string }[];
}

/** Look at saved accounts beside the one that is signed in, which they leave alone. */
export const allAccountsRequests = {
  unifiedBucketsList: request<
    Accounts,
    { success: true; results: AccountBuckets[] } | (Failure & { results: [] })
  >('unifiedBuckets:list', 'reads'),
  unifiedBucketsSearch: request<
    Accounts & {
      pattern: string;
      maxResultsPerBucket?: number | undefined;
      maxObjectsScannedPerBucket?: number | undefined;
    },
    { success: true; accounts: AccountSearch[]; results: AccountSearchHit[] } | Failure
  >('unifiedBuckets:search', 'reads'),
};
