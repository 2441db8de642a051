import type { PutObjectCommandInput, StorageClass } from '@aws-sdk/client-s3';
import type { CopiedAcl } from './objects/access-rights/copiedAcl.ts';

/** What a write keeps of the object that it replaces. It is stored, so fields keep their names. */
export interface PreserveSet {
  contentType?: string | undefined;
  metadata?: Record<string, string> | undefined;
  storageClass?: string | undefined;
  serverSideEncryption?: string | undefined;
  sseKmsKeyId?: string | undefined;
  bucketKeyEnabled?: boolean | undefined;
  cacheControl?: string | undefined;
  contentDisposition?: string | undefined;
  contentEncoding?: string | undefined;
  contentLanguage?: string | undefined;
  /** ISO text. */
  expires?: string | undefined;
  websiteRedirectLocation?: string | undefined;
  tagging?: string | undefined;
  /** The rights that others have to it. */
  acl?: CopiedAcl | undefined;
}

/** Classes that can be read at any time. */
export const PRESERVABLE_STORAGE_CLASSES: readonly string[] = [
  'STANDARD',
  'STANDARD_IA',
  'ONEZONE_IA',
  'INTELLIGENT_TIERING',
  'REDUCED_REDUNDANCY',
  'GLACIER_IR',
];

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
export function preservedStorageClass(storageClass: string | undefined): StorageClass | undefined {
  if (!storageClass || !PRESERVABLE_STORAGE_CLASSES.includes(storageClass)) return undefined;
  return storageClass as StorageClass;
}

/** The time that a header or a stored text tells, if it is one. */
export function timeOf(value: Date | string | undefined): Date | undefined {
  const time = new Date(value ?? Number.NaN);
  return Number.isNaN(time.getTime()) ? undefined : time;
}

/** The same without the fields that say nothing. */
export function withoutEmpty<Fields extends object>(fields: Fields): Fields {
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined && value !== ''),
  ) as Fields;
}
