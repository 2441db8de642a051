import { request } from '../declare.ts';

/** A bucket's own settings, as far as they are no subject of their own. */
export const configurationRequests = {
  getBucketNotificationConfiguration: request('getBucketNotificationConfiguration', 'reads'),
  putBucketNotificationConfiguration: request('putBucketNotificationConfiguration', 'changes'),
  getBucketReplication: request('getBucketReplication', 'reads'),
  putBucketReplication: request('putBucketReplication', 'changes'),
  deleteBucketReplication: request('deleteBucketReplication', 'changes'),
  listBucketInventoryConfigurations: request('listBucketInventoryConfigurations', 'reads'),
  putBucketInventoryConfiguration: request('putBucketInventoryConfiguration', 'changes'),
  deleteBucketInventoryConfiguration: request('deleteBucketInventoryConfiguration', 'changes'),
  getBucketLogging: request('getBucketLogging', 'reads'),
  putBucketLogging: request('putBucketLogging', 'changes'),
  getLoggingDeliveryPermissionPlan: request('getLoggingDeliveryPermissionPlan', 'reads'),
};
