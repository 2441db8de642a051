import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export type Payer = 'Requester' | 'BucketOwner';

export type Acceleration = 'Enabled' | 'Suspended';

/** How fast a bucket is reached, and who pays for that. */
export const requestChargeRequests = {
  getBucketAccelerateConfiguration: request<{ bucketName: string }, Answer<{ status: Acceleration }>>(
    'getBucketAccelerateConfiguration',
    'reads',
  ),
  putBucketAccelerateConfiguration: request<{ bucketName: string; status: Acceleration }, Answer>(
    'putBucketAccelerateConfiguration',
    'changes',
  ),
  getBucketRequestPayment: request<{ bucketName: string }, Answer<{ payer: Payer }>>(
    'getBucketRequestPayment',
    'reads',
  ),
  putBucketRequestPayment: request<{ bucketName: string; payer: Payer }, Answer>(
    'putBucketRequestPayment',
    'changes',
  ),
  /** Whether the user accepts the charges of a bucket whose requester pays, until the sign-out. */
  getRequesterPaysAcceptance: request<{ bucketName: string }, Answer<{ accepted: boolean }>>(
    'getRequesterPaysAcceptance',
    'reads',
  ),
  setRequesterPaysAcceptance: request<
    { bucketName: string; accepted: boolean },
    Answer<{ accepted: boolean }>
  >('setRequesterPaysAcceptance', 'reads'),
};
