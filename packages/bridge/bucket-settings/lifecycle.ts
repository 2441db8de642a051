import { request } from '../declare.ts';

/** What happens to objects as they grow old. */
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
