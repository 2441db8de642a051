import { packed, request } from '../declare.ts';

/** How much a bucket holds, and in which storage class. */
export const storageRequests = {
  getBucketStorageAnalysis: request('getBucketStorageAnalysis', 'reads'),
  getBucketCloudWatchMetrics: request('getBucketCloudWatchMetrics', 'reads'),
  listBucketMetricsConfigurations: request('listBucketMetricsConfigurations', 'reads'),
  putBucketMetricsConfiguration: request('putBucketMetricsConfiguration', 'changes'),
  deleteBucketMetricsConfiguration: request('deleteBucketMetricsConfiguration', 'changes'),
  listBucketAnalyticsConfigurations: request('listBucketAnalyticsConfigurations', 'reads'),
  updateBucketStorageClass: packed(
    'updateBucketStorageClass',
    'changes',
    (bucketName: string, storageClass: string) => ({ bucketName, storageClass }),
  ),
  storageClassRestoreSavedTags: request('storageClass:restoreSavedTags', 'changes'),
};
