import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** To whom new objects belong. With "BucketOwnerEnforced", ACLs have no effect. */
export type ObjectOwnership = 'BucketOwnerEnforced' | 'BucketOwnerPreferred' | 'ObjectWriter';

export const objectOwnershipRequests = {
  getBucketOwnershipControls: request<{ bucketName: string }, Answer<{ ownership: ObjectOwnership }>>(
    'getBucketOwnershipControls',
    'reads',
  ),
  /** Answers the setting that holds afterwards. Where ACLs have an effect already, nothing changes. */
  enableBucketAcls: request<{ bucketName: string; confirm: boolean }, Answer<{ ownership: ObjectOwnership }>>(
    'enableBucketAcls',
    'changes',
  ),
};
