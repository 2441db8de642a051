import { request } from '../declare.ts';

/** What happens to objects as they grow old, and the way back from the archive. */
export const lifecycleRequests = {
  getBucketLifecycleConfiguration: request('getBucketLifecycleConfiguration', 'reads'),
  previewLifecycleCost: request('previewLifecycleCost', 'reads'),
  putBucketLifecycleConfiguration: request('putBucketLifecycleConfiguration', 'changes'),
  deleteBucketLifecycle: request('deleteBucketLifecycle', 'changes'),
  listBucketIntelligentTieringConfigurations: request('listBucketIntelligentTieringConfigurations', 'reads'),
  putBucketIntelligentTieringConfiguration: request('putBucketIntelligentTieringConfiguration', 'changes'),
  deleteBucketIntelligentTieringConfiguration: request(
    'deleteBucketIntelligentTieringConfiguration',
    'changes',
  ),
};

/** The group `glacier`. */
export const glacierRequests = {
  initiateRestore: request('glacier:initiateRestore', 'changes'),
  /** Refused on a read-only profile by its name, though it only reads. */
  getRestoreStatus: request('glacier:getRestoreStatus', 'changes'),
  initiateBulkRestore: request('glacier:initiateBulkRestore', 'changes'),
  listRestorableObjects: request('glacier:listRestorableObjects', 'reads'),
};
