import type { HeadObjectCommandOutput, Tag } from '@aws-sdk/client-s3';
import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import { type PreserveSet, preservedStorageClass, timeOf, withoutEmpty } from '../../preserveSet.ts';
import { tagsToTaggingHeader } from '../../taggingHeader.ts';
import type { CopiedAcl } from '../access-rights/copiedAcl.ts';

/** What syncs of folders note about the bytes that they have uploaded. */
export const SYNC_PROVENANCE_METADATA_KEYS: readonly string[] = [
  'content-md5',
  'device-id',
  'profile-id',
  'local-mtime',
];

/** The same metadata without what is true of the old content alone: what syncs, uploads and transfers note about it. */
export function withoutSyncProvenance(
  metadata: Record<string, string> | undefined,
): Record<string, string> | undefined {
  if (!metadata) return undefined;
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
  const metadata = withoutSyncProvenance(head.Metadata) ?? {};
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

/** Tags as the requests that write an object take them. */
export function encodeTagging(tags: readonly Partial<Tag>[] | undefined): string | undefined {
  return tagsToTaggingHeader(tags?.filter(({ Key }) => Key));
}
