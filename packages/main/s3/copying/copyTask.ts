import type { CopyObjectCommandInput, S3Client } from '@aws-sdk/client-s3';
import type { CopyProgress, CopyRequest } from '@corvane/bridge/objects/browsing.ts';
import { isFilled, isKey } from '../../requests/inputs.ts';
import type { CopiedAcl } from '../access-rights/copiedAcl.ts';
import type { ObjectHead } from '../findObject.ts';
import type { isSuspended } from '../versioning.ts';
import type { WriteCondition } from '../writeOnCondition.ts';
import { contentMd5 } from './contentChecks.ts';
import type { PartLimits } from './copyParts.ts';
import { toUserMetadata } from './userMetadata.ts';

export interface CopyOptions {
  /** Refuse to replace an object. */
  failIfExists?: boolean;
  /** On which condition the copy may be written; asked right before each try. Fails where it may not any more. */
  beforeWriting?: () => Promise<WriteCondition>;
  /** The copy gets the description that `source` has in the task, which need not be that of the object. */
  hasOwnDescription?: true;
  /** Makes no copy that is known beforehand to lack something of its source. */
  mustBeWhole?: boolean;
  /** Tells whether the bucket adds no versions at the moment: some servers then need another kind of copy. */
  isSuspended?: typeof isSuspended;
  /** Hears the id of a copy in parts before its first part is made, and nothing once its parts are deleted again. */
  onUpload?: (uploadId: string | undefined) => void;
  /** Hears of each copied part. */
  onProgress?: (progress: CopyProgress) => void;
  /** S3's own, unless a test needs smaller ones. */
  limits?: PartLimits;
}

/** One copy, with its source as it was found at the start. */
export interface CopyTask extends CopyRequest, CopyOptions {
  client: S3Client;
  /** Where an earlier version is copied, and not the object as it is. */
  sourceVersionId?: string;
  source: ObjectHead;
  /** The source's rights; none where the user may not know them. */
  acl: CopiedAcl | undefined;
}

/** What there is to say of a copy that was made. */
export interface Copied {
  /** Of a copy in parts, the checksum of the parts' checksums. */
  checksumCRC32?: string | undefined;
  /** What the new object lacks of its source, and why. */
  lacks?: string | undefined;
  /** The answer was lost, and what is there now looks like the copy, but may be somebody else's object. */
  isUnsure?: true | undefined;
}

/** What says how the content of an object is to be taken, and what its users have noted about it. */
export type ContentDescription = Pick<
  CopyObjectCommandInput,
  'CacheControl' | 'ContentDisposition' | 'ContentEncoding' | 'ContentLanguage' | 'ContentType' | 'Metadata'
>;

/** Whether the window has named all three. Keys may be made of blanks. */
export function isComplete({ bucketName, sourceKey, destinationKey }: CopyRequest): boolean {
  return isFilled(bucketName) && isKey(sourceKey) && isKey(destinationKey);
}

/** How a copy names its source: S3 refuses when that has changed since it was found. */
export function sourceOf({
  client,
  bucketName,
  sourceKey,
  sourceVersionId,
  source,
}: Pick<CopyTask, 'client' | 'bucketName' | 'sourceKey' | 'source'> & {
  sourceVersionId?: string | undefined;
}) {
  const version = sourceVersionId ? `?versionId=${encodeURIComponent(sourceVersionId)}` : '';
  return { CopySource: copySource(bucketName, sourceKey) + version, ...ifUnchanged(client, source) };
}

/** Servers other than AWS may compare with another ETag than they tell of an object that was made of parts. */
export function ifUnchanged(client: S3Client, source: ObjectHead) {
  return client.config.isCustomEndpoint && !contentMd5(source) ? {} : { CopySourceIfMatch: source.ETag };
}

export function copySource(bucketName: string, key: string): string {
  return `${bucketName}/${key.split('/').map(encodeURIComponent).join('/')}`;
}

/** What S3 takes over into no copy by itself. */
export function storageOf(source: ObjectHead) {
  const { StorageClass, ServerSideEncryption, SSEKMSKeyId, BucketKeyEnabled, WebsiteRedirectLocation } =
    source;
  return { StorageClass, ServerSideEncryption, SSEKMSKeyId, BucketKeyEnabled, WebsiteRedirectLocation };
}

/** What a copy in parts has to say anew, and one that changes some of it. The empty text removes a header. */
export function contentOf(source: ObjectHead, change: ContentDescription = {}): ContentDescription {
  const header = (name: Exclude<keyof ContentDescription, 'Metadata'>) =>
    (change[name] ?? source[name]) || undefined;
  return {
    CacheControl: header('CacheControl'),
    ContentDisposition: header('ContentDisposition'),
    ContentEncoding: header('ContentEncoding'),
    ContentLanguage: header('ContentLanguage'),
    ContentType: header('ContentType'),
    Metadata: toUserMetadata(change.Metadata ?? source.Metadata ?? {}, source.Metadata),
  };
}
