import { ask } from '../declare.ts';

export type BucketNames = { success: true; buckets: string[] } | { success: false; error: string };

export const connectionRequests = {
  refreshBuckets: ask<BucketNames>('refreshBuckets', 'reads'),
};
