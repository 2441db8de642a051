import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { ObjectAddress } from '../objects/browsing.ts';

/** S3 copies no larger object at once, as it does to change metadata. In bytes. */
export const LARGEST_SINGLE_COPY = 5 * 1024 ** 3;

/** The headers that users give an object, and that it is served with. */
export interface ContentHeaders {
  contentType?: string | undefined;
  contentDisposition?: string | undefined;
  contentEncoding?: string | undefined;
  contentLanguage?: string | undefined;
  cacheControl?: string | undefined;
}

/** What S3 tells of an object. Dates are ISO texts in UTC; what S3 does not tell is missing. */
export interface ObjectMetadata extends ContentHeaders {
  /** A date, or the text itself where it is none, such as "0". */
  expires?: string | undefined;
  /** None for STANDARD. */
  storageClass?: string | undefined;
  serverSideEncryption?: string | undefined;
  sseKmsKeyId?: string | undefined;
  /** With its quotes. */
  eTag?: string | undefined;
  lastModified?: string | undefined;
  /** In bytes. */
  contentLength?: number | undefined;
  versionId?: string | undefined;
  userMetadata: Record<string, string>;
  objectLockMode?: string | undefined;
  objectLockRetainUntilDate?: string | undefined;
  objectLockLegalHoldStatus?: string | undefined;
  checksumAlgorithm?: 'SHA256' | 'SHA1' | 'CRC32C' | 'CRC32' | undefined;
  checksumValue?: string | undefined;
  /** None when no rule of the bucket covers the key. */
  replicationStatus?: string | undefined;
}

/** Without a member the object keeps what it has. The empty text removes a header; the map replaces the whole one. */
export interface MetadataChange extends ContentHeaders {
  userMetadata?: Record<string, string> | undefined;
}

export interface MetadataUpdate extends ObjectAddress {
  metadata: MetadataChange;
  /** The ETag of the object as the user has seen it: another one is left as it is. */
  expectedETag?: string | undefined;
  /** When the object that the user has seen was written. New metadata change it, but not the ETag. */
  expectedLastModified?: string | undefined;
}

export const objectMetadataRequests = {
  getObjectMetadata: request<ObjectAddress, Answer<{ metadata: ObjectMetadata }>>(
    'getObjectMetadata',
    'reads',
  ),
  updateObjectMetadata: request<
    MetadataUpdate,
    Answer<{
      note: string;
      /** What the object has lost by it. */
      warning?: string | undefined;
    }>
  >('updateObjectMetadata', 'changes'),
};
