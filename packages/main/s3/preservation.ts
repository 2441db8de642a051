import type { HeadObjectCommandOutput, PutObjectCommandInput, StorageClass, Tag } from '@aws-sdk/client-s3';
import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import type { CopiedAcl } from './access-rights/copiedAcl.ts';
import type { PreserveSet } from './preserveSet.ts';
import { tagsToTaggingHeader } from './taggingHeader.ts';

/** Classes that can be read at any time. */
const PRESERVABLE_STORAGE_CLASSES: readonly string[] = [
  'STANDARD',
  'STANDARD_IA',
  'ONEZONE_IA',
  'INTELLIGENT_TIERING',
  'REDUCED_REDUNDANCY',
  'GLACIER_IR',
];

/** What syncs of folders note about the bytes that they have uploaded. */
const SYNC_PROVENANCE_METADATA_KEYS: readonly string[] = [
  'content-md5',
  'device-id',
  'profile-id',
  'local-mtime',
];

/** Metadata without what is true of the old content alone: what syncs, uploads and transfers note about it. */
function withoutSyncProvenance(metadata: Record<string, string> = {}): Record<string, string> {
  const kept = Object.entries(metadata).filter(([name]) => {
    const key = name.toLowerCase();
    return !key.startsWith('mirelo-') && !SYNC_PROVENANCE_METADATA_KEYS.includes(key);
  });
  return Object.fromEntries(kept);
}

/** What a new version of the object is to keep. Tags and rights that are not given are lost. */
export function preserveOptionsFromHead(
  head: Partial<HeadObjectCommandOutput>,
  tags?: readonly Partial<Tag>[],
  acl: CopiedAcl = {},
): PreserveSet {
  const metadata = withoutSyncProvenance(head.Metadata);
  const kept: PreserveSet = {
    contentType: head.ContentType,
    metadata: Object.keys(metadata).length ? metadata : undefined,
    storageClass: preservedStorageClass(head.StorageClass),
    serverSideEncryption: head.ServerSideEncryption,
    sseKmsKeyId: head.SSEKMSKeyId,
    bucketKeyEnabled: typeof head.BucketKeyEnabled === 'boolean' ? head.BucketKeyEnabled : undefined,
    cacheControl: head.CacheControl,
    contentDisposition: head.ContentDisposition,
    contentEncoding: head.ContentEncoding,
    contentLanguage: head.ContentLanguage,
    expires: timeOf(head.Expires)?.toISOString(),
    websiteRedirectLocation: head.WebsiteRedirectLocation,
    tagging: encodeTagging(tags),
    acl: Object.keys(acl).length ? acl : undefined,
  };
  return withoutEmpty(kept);
}

/** What is not kept, in sentences for the user. */
export function preserveNotesFromHead(head: Partial<HeadObjectCommandOutput>): string[] {
  const { StorageClass: storageClass, ObjectLockLegalHoldStatus, ObjectLockMode } = head;
  const notes: string[] = [];
  if (storageClass && !preservedStorageClass(storageClass)) {
    notes.push(
      archiveClasses.includes(storageClass)
        ? `Saved edits use STANDARD storage: the original ${storageClass} class needs a restore before every read, so it is not copied.`
        : `Saved edits use the bucket's default storage class: ${storageClass} is not copied.`,
    );
  }
  const retainUntil = timeOf(head.ObjectLockRetainUntilDate);
  const isRetained = ObjectLockMode && !(retainUntil && retainUntil.getTime() <= Date.now());
  if (ObjectLockLegalHoldStatus === 'ON' || isRetained) {
    notes.push(
      "Object Lock legal hold and retention are not copied to saved edits; the bucket's default retention, if any, applies to each new version.",
    );
  }
  return notes;
}

/** What the requests that write the object say in addition. The content type has a setting of its own. */
export function preserveRequestParams(preserve: PreserveSet | undefined): Partial<PutObjectCommandInput> {
  if (!preserve) return {};
  const { metadata = {} } = preserve;
  return withoutEmpty({
    Metadata: Object.keys(metadata).length ? { ...metadata } : undefined,
    // Looked at again: a stored set must not bring an archived object back into the archive.
    StorageClass: preservedStorageClass(preserve.storageClass),
    ServerSideEncryption: preserve.serverSideEncryption as PutObjectCommandInput['ServerSideEncryption'],
    SSEKMSKeyId: preserve.sseKmsKeyId,
    BucketKeyEnabled: typeof preserve.bucketKeyEnabled === 'boolean' ? preserve.bucketKeyEnabled : undefined,
    CacheControl: preserve.cacheControl,
    ContentDisposition: preserve.contentDisposition,
    ContentEncoding: preserve.contentEncoding,
    ContentLanguage: preserve.contentLanguage,
    Expires: timeOf(preserve.expires),
    WebsiteRedirectLocation: preserve.websiteRedirectLocation,
    Tagging: preserve.tagging,
    ...preserve.acl,
  });
}

/** The class, when a new version can have it too. */
function preservedStorageClass(storageClass: string | undefined): StorageClass | undefined {
  if (!storageClass || !PRESERVABLE_STORAGE_CLASSES.includes(storageClass)) return undefined;
  return storageClass as StorageClass;
}

/** Tags as the requests that write an object take them. */
export function encodeTagging(tags: readonly Partial<Tag>[] | undefined): string | undefined {
  return tagsToTaggingHeader(tags?.filter(({ Key }) => Key));
}

/** The time that a header or a stored text tells, if it is one. */
function timeOf(value: Date | string | undefined): Date | undefined {
  const time = new Date(value ?? Number.NaN);
  return Number.isNaN(time.getTime()) ? undefined : time;
}

/** The fields without those that say nothing. */
function withoutEmpty<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined && value !== ''),
  ) as Fields;
}
