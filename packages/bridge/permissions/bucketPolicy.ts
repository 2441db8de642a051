import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export const bucketPolicyRequests = {
  /** The text as it was written; `null` when the bucket has none. */
  getBucketPolicy: request<{ bucketName: string }, Answer<{ policy: string | null }>>(
    'getBucketPolicy',
    'reads',
  ),
  getBucketPolicyStatus: request<{ bucketName: string }, Answer<{ hasPolicy: boolean }>>(
    'getBucketPolicyStatus',
    'reads',
  ),
  putBucketPolicy: request<{ bucketName: string; policy: string }, Answer>('putBucketPolicy', 'changes'),
  deleteBucketPolicy: request<{ bucketName: string }, Answer>('deleteBucketPolicy', 'changes'),
};
