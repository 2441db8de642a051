/*
 * Brings the request handlers of the bucket settings together in one call. Every area has a
 * register function of its own, and each is given the same registry and the same services. The
 * functions return nothing and are not awaited, so the handlers have to be in place when each call
 * returns. A new area needs an import and a call here, or the window's requests for it find no
 * handler.
 */
import type { RequestRegistry } from '@corvane/shell';
import { registerAnnotations } from './annotations/registerAnnotations.ts';
import { registerArchive } from './archive/registerArchive.ts';
import { registerBatchJobs } from './batch-jobs/registerBatchJobs.ts';
import { registerBucketCost } from './cost/registerBucketCost.ts';
import { registerEncryption } from './encryption/registerEncryption.ts';
import { registerGovernance } from './governance/registerGovernance.ts';
import { registerIntelligentTiering } from './intelligent-tiering/registerIntelligentTiering.ts';
import { registerInventory } from './inventory/registerInventory.ts';
import { registerLifecycle } from './lifecycle/registerLifecycle.ts';
import { registerLogging } from './logging/registerLogging.ts';
import { registerMetadataTables } from './metadata-tables/registerMetadataTables.ts';
import { registerMultipartUploads } from './multipart-uploads/registerMultipartUploads.ts';
import { registerNotifications } from './notifications/registerNotifications.ts';
import { registerObjectLock } from './object-lock/registerObjectLock.ts';
import { registerObjectMetadata } from './object-metadata/registerObjectMetadata.ts';
import { registerReplication } from './replication/registerReplication.ts';
import { registerRequestCharges } from './request-charges/registerRequestCharges.ts';
import type { BucketSettingsServices } from './services.ts';
import { registerStorageLens } from './storage-lens/registerStorageLens.ts';
import { registerTags } from './tags/registerTags.ts';
import { registerVersions } from './versions/registerVersions.ts';
import { registerWebsite } from './website/registerWebsite.ts';

/** Answers the window's requests for the settings of buckets, and for what belongs to an object beside its content. */
export function registerBucketSettings(requests: RequestRegistry, services: BucketSettingsServices): void {
  // The calls run one after the other. One that throws keeps those below it from registering.
  registerVersions(requests, services);
  registerEncryption(requests, services);
  registerTags(requests, services);
  // Beside the settings of buckets, this one is about a single object: its headers, user metadata
  // and checksum.
  registerObjectMetadata(requests, services);
  registerGovernance(requests, services);
  registerArchive(requests, services);
  registerAnnotations(requests, services);
  registerMetadataTables(requests, services);
  registerMultipartUploads(requests, services);
  registerRequestCharges(requests, services);
  registerWebsite(requests, services);
  registerBucketCost(requests, services);
  registerLifecycle(requests, services);
  registerIntelligentTiering(requests, services);
  // Covers a bucket's default retention as well as the retention and legal hold of one object. It
  // imports the reading and writing of locks from the governance folder directly, so it does not
  // depend on `registerGovernance` having run before.
  registerObjectLock(requests, services);
  registerNotifications(requests, services);
  registerReplication(requests, services);
  registerInventory(requests, services);
  registerLogging(requests, services);
  registerBatchJobs(requests, services);
  registerStorageLens(requests, services);
}
