import { accessPointRequests } from './accessPoints.ts';
import { batchJobRequests } from './batchJobs.ts';
import { configurationRequests } from './configuration.ts';
import { directoryBucketRequests } from './directoryBuckets.ts';
import { lifecycleRequests } from './lifecycle.ts';
import { metadataRequests } from './metadata.ts';
import { multipartUploadRequests } from './multipartUploads.ts';
import { protectionRequests } from './protection.ts';
import { storageLensRequests } from './storageLens.ts';
import { tagRequests } from './tags.ts';

export const bucketSettingsRequests = {
  ...configurationRequests,
  ...lifecycleRequests,
  ...protectionRequests,
  ...tagRequests,
  ...metadataRequests,
  ...multipartUploadRequests,
  ...accessPointRequests,
  ...directoryBucketRequests,
  ...storageLensRequests,
  ...batchJobRequests,
};
