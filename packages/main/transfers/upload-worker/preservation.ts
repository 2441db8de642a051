import type { HeadObjectCommandOutput, PutObjectCommandInput, StorageClass, Tag } from '@aws-sdk/client-s3';
import { archiveClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import { tagsToTaggingHeader } from '../../taggingHeader.ts';
import type { PreserveSet } from './preserveSet.ts';

/** Classes that can be read at any time. */
export const PRESERVABLE_STORAGE_CLASSES: readonly string[] = [
  'STANDARD',
  'STANDARD_IA',
  'ONEZONE_IA',
  'INTELLIGENT_TIERING',
  'REDUCED_REDUNDANCY',
  'GLACIER_IR',
];

/** What uploads and transfers note about the content that they have written: it is not true of any other. */
const ofOneContent = /^mirelo-/i;

/** What a new version of the object is to keep. Tags are lost when they could not be read. */
export function preserveOptionsFromHead(
  head: Partial<HeadObjectCommandOutput>,
  tags?: readonly Partial<Tag>[],
): PreserveSet {
  const metadata = Object.entries(head.Metadata ?? {}).filter(
    ([name, value]) => typeof value === 'string' && !ofOneContent.test(name),
  );
  const expires = timeOf(head.Expires);
  const kept: PreserveSet = {
    contentType: head.ContentType,
    metadata: metadata.length ? Object.fromEntries(metadata) : undefined,
    storageClass: preservedStorageClass(head.StorageClass),
    serverSideEncryption: head.ServerSideEncryption,
    sseKmsKeyId: head.SSEKMSKeyId,
    bucketKeyEnabled: typeof head.BucketKeyEnabled === 'boolean' ? head.BucketKeyEnabled : undefined,
    cacheControl: head.CacheControl,
    contentDisposition: head.ContentDisposition,
    contentEncoding: head.ContentEncoding,
    contentLanguage: head.ContentLanguage,
    expires: expires?.toISOString(),
    websiteRedirectLocation: head.WebsiteRedirectLocation,
    tagging: encodeTagging(tags),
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
  });
}

/** The class, when a new version can have it too. */
export function preservedStorageClass(storageClass: string | undefined): StorageClass | undefined {
  if (!storageClass || !PRESERVABLE_STORAGE_CLASSES.includes(storageClass)) return undefined;
  return storageClass as StorageClass;
}

/** Tags as the requests that write an object take them. */
export function encodeTagging(tags: readonly Partial<Tag>[] | undefined): string | undefined {
  return tagsToTaggingHeader(tags?.filter(({ Key }) => Key));
}

function timeOf(value: Date | string | undefined): Date | undefined {
  const time = new Date(value ?? Number.NaN);
  return Number.isNaN(time.getTime()) ? undefined : time;
}

function withoutEmpty<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined && value !== ''),
  ) as Fields;
}
