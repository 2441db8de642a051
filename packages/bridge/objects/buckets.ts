import { request } from '../declare.ts';

/** Whole buckets: of this connection, and listed across all saved accounts. */
export const bucketRequests = {
  createBucket: request('createBucket', 'changes'),
  emptyBucket: request('emptyBucket', 'changes'),
  deleteBucket: request('deleteBucket', 'changes'),
  unifiedBucketsList: request('unifiedBuckets:list', 'reads'),
  unifiedBucketsSearch: request('unifiedBuckets:search', 'reads'),
};
