import type { RequestRegistry } from '@corvane/shell';
import { registerAllAccounts } from './all-accounts/registerAllAccounts.ts';
import { registerBucketSearch } from './bucket-search/registerBucketSearch.ts';
import type { BucketServices } from './bucketServices.ts';
import { registerCreateBucket } from './create-bucket/registerCreateBucket.ts';
import { registerEmptyBucket } from './empty-bucket/registerEmptyBucket.ts';

/** Answers the window's requests to make, search, empty and delete buckets, and to look into those of all accounts. */
export function registerBuckets(requests: RequestRegistry, services: BucketServices): void {
  registerAllAccounts(requests, services, services);
  registerBucketSearch(requests, services);
  registerCreateBucket(requests, services);
  registerEmptyBucket(requests, services);
}
