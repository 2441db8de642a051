import type { FailedObject } from '../bucket-settings/bulk.ts';
import { event, packed, reply, request } from '../declare.ts';
import type { CodedFailure } from '../failure.ts';

interface ObjectFault {
  key: string;
  error: string;
}

/** An object whose tags are others than before its change. */
export interface TagMismatch {
  key: string;
  savedTagCount: number;
  /** Missing when they could not be read afterwards. */
  currentTagCount?: number | undefined;
  reason: string;
}

export interface StorageClassChange {
  /** No object has failed. */
  success: boolean;
  updatedCount: number;
  /** What stayed in its class, and why. */
  errors?: FailedObject[] | undefined;
  /** What has changed its class, but lacks something of what it had. */
  losses?: ObjectFault[] | undefined;
  tagMismatchCount: number;
  /** The first of them. */
  tagMismatches?: TagMismatch[] | undefined;
  /** By this, the tags from before can be put back, until the program ends. */
  tagRestoreRunId?: string | undefined;
  /** For how many objects. */
  tagRestoreAvailable?: number | undefined;
  /** How many objects have tags that could not be read before. */
  tagsUnverified: number;
  warning: string;
}

export interface RestoredTags {
  success: boolean;
  restored: number;
  failed: (ObjectFault & { code: string })[];
  /** What somebody has changed since. */
  skipped: { key: string; reason: string; code?: 'ObjectChangedSincePlan' | undefined }[];
  /** For how many objects tags are still kept. */
  remaining: number;
}

/** The storage class of all objects in a bucket. */
export const storageClassRequests = {
  updateBucketStorageClass: packed(
    'updateBucketStorageClass',
    'changes',
    (bucketName: string, storageClass: string) => ({ bucketName, storageClass }),
    reply<StorageClassChange | CodedFailure>(),
  ),
  storageClassRestoreSavedTags: request<
    { runId: string; keys?: string[] | undefined },
    RestoredTags | CodedFailure
  >('storageClass:restoreSavedTags', 'changes'),
};

export const storageClassEvents = {
  /** How far a change is: of `total` objects, `done` are dealt with. */
  onStorageClassUpdateProgress: event<{ bucketName: string; done: number; total: number }>(
    'storageClassUpdate:progress',
  ),
};
