import type { S3Client } from '@aws-sdk/client-s3';
import type { CopyProgress, CopyRequest } from '@corvane/bridge/objects/browsing.ts';
import { isFilled, isKey } from '../../inputs.ts';
import type { ObjectHead } from '../findObject.ts';
import type { PartLimits } from './copyParts.ts';

export interface CopyOptions {
  /** Refuse to replace an object. */
  failIfExists?: boolean;
  /** Hears of each copied part. */
  onProgress?: (progress: CopyProgress) => void;
  /** S3's own, unless a test needs smaller ones. */
  limits?: PartLimits;
}

/** One copy, with its source as it was found at the start. */
export interface CopyTask extends CopyRequest, CopyOptions {
  client: S3Client;
  source: ObjectHead;
}

/** Whether the window has named all three. Keys may be made of blanks. */
export function isComplete({ bucketName, sourceKey, destinationKey }: CopyRequest): boolean {
  return isFilled(bucketName) && isKey(sourceKey) && isKey(destinationKey);
}

/** How a copy names its source: S3 refuses when that has changed since it was found. */
export function sourceOf({ bucketName, sourceKey, source }: CopyTask) {
  return { CopySource: copySource(bucketName, sourceKey), CopySourceIfMatch: source.ETag };
}

export function copySource(bucketName: string, key: string): string {
  return `${bucketName}/${key.split('/').map(encodeURIComponent).join('/')}`;
}

/** What S3 takes over into no copy by itself. */
export function storageOf(source: ObjectHead) {
  const { StorageClass, ServerSideEncryption, SSEKMSKeyId, WebsiteRedirectLocation } = source;
  return { StorageClass, ServerSideEncryption, SSEKMSKeyId, WebsiteRedirectLocation };
}
