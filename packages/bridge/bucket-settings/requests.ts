/*
 * Joins the request tables of the single bucket settings into one flat object, so that a caller
 * finds a request by its own name and need not know which table declares it. Nothing is declared
 * here: what a request takes, what it answers and whether it reads or changes stay with its table.
 */
import { accessPointRequests } from './accessPoints.ts';
import { annotationRequests } from './annotations.ts';
import { batchJobRequests } from './batchJobs.ts';
import { directoryBucketRequests } from './directoryBuckets.ts';
import { encryptionRequests } from './encryption.ts';
import { intelligentTieringRequests } from './intelligentTiering.ts';
import { inventoryRequests } from './inventory.ts';
import { lifecycleRequests } from './lifecycle.ts';
import { loggingRequests } from './logging.ts';
import { metadataTableRequests } from './metadataTables.ts';
import { multipartUploadRequests } from './multipartUploads.ts';
import { multiRegionAccessPointRequests } from './multiRegionAccessPoints.ts';
import { notificationRequests } from './notifications.ts';
import { objectLockRequests } from './objectLock.ts';
import { objectMetadataRequests } from './objectMetadata.ts';
import { replicationRequests } from './replication.ts';
import { requestChargeRequests } from './requestCharges.ts';
import { storageLensRequests } from './storageLens.ts';
import { tagRequests } from './tags.ts';
import { versionRequests } from './versions.ts';
import { websiteRequests } from './website.ts';

/**
 * The names must differ across all these tables, since of two equal ones the later spread wins
 * without a type error. `bulkTaggingRequests`, with names as short as `set` and `clear`, is not
 * spread here.
 */
export const bucketSettingsRequests = {
  ...notificationRequests,
  ...replicationRequests,
  ...inventoryRequests,
  ...loggingRequests,
  ...requestChargeRequests,
  ...lifecycleRequests,
  ...intelligentTieringRequests,
  ...versionRequests,
  ...encryptionRequests,
  ...objectLockRequests,
  ...tagRequests,
  ...objectMetadataRequests,
  ...annotationRequests,
  ...metadataTableRequests,
  ...multipartUploadRequests,
  ...accessPointRequests,
  ...multiRegionAccessPointRequests,
  ...directoryBucketRequests,
  ...storageLensRequests,
  ...websiteRequests,
  ...batchJobRequests,
};
