import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export const bucketPolicyRequests = {
  /** The policy's text as it was written; `null` when the bucket has none. */
  getBucketPolicy: request<{ bucketName: string }, Answer<{ policy: string | null }>>(
    'getBucketPolicy',
    'reads',
  ),
  getBucketPolicyStatus: request<{ bucketName: string }, Answer<{ hasPolicy: boolean }>>(
    'getBucketPolicyStatus',
    'reads',
  ),
  /** `seen` is the policy that the user began with. With another one by now, nothing is written: "SettingsChanged". */
  putBucketPolicy: request<{ bucketName: string; policy: string; seen: string | null }, Answer>(
    'putBucketPolicy',
    'changes',
  ),
  /** Deletes only the policy that the user has `seen`. With another one by now, nothing is deleted: "SettingsChanged". */
  deleteBucketPolicy: request<{ bucketName: string; seen: string | null }, Answer>(
    'deleteBucketPolicy',
    'changes',
  ),
};
