/*
 * Builds the headers with which a copy in one request and an upload in parts both begin, from what
 * the source's server told and from the job's options. The mark by which a later run knows its own
 * copy is among them whatever the options say.
 */
import type { CopyObjectCommandInput } from '@aws-sdk/client-s3';
import { contentOf } from '../../s3/copying/copyTask.ts';
import { markOf } from '../transferMark.ts';
import type { Carriage } from './carriage.ts';

/** What every request that begins a copy says of it. Access rights are left to the destination. */
export function headersOf({ run, source, token }: Carriage) {
  const { preserveMetadata, ...options } = run.job.options;
  const { Metadata, ...content } = preserveMetadata ? contentOf(source) : {};
  const isEncryptedByKey = options.destinationEncryption === 'aws:kms';
  // The mark is spread last, so it wins over one that the source itself may bear from an earlier
  // transfer. An option that is not set becomes undefined, and no header is sent for it.
  return {
    ...content,
    Metadata: { ...Metadata, ...markOf(token, source) },
    WebsiteRedirectLocation: preserveMetadata ? source.WebsiteRedirectLocation : undefined,
    StorageClass:
      options.destinationStorageClass || (options.preserveStorageClass ? source.StorageClass : undefined),
    ServerSideEncryption: options.destinationEncryption || undefined,
    SSEKMSKeyId: (isEncryptedByKey && options.destinationKmsKeyId) || undefined,
    ...lockOf(source),
  } as CopyHeaders;
}

/**
 * `Tagging` is not filled in by `headersOf`; an upload in parts adds it.
 */
export type CopyHeaders = Pick<
  CopyObjectCommandInput,
  | 'CacheControl'
  | 'ContentDisposition'
  | 'ContentEncoding'
  | 'ContentLanguage'
  | 'ContentType'
  | 'Metadata'
  | 'WebsiteRedirectLocation'
  | 'StorageClass'
  | 'ServerSideEncryption'
  | 'SSEKMSKeyId'
  | 'ObjectLockMode'
  | 'ObjectLockRetainUntilDate'
  | 'ObjectLockLegalHoldStatus'
  | 'Tagging'
>;

/** Whatever the options say, what protects an object protects its copy. S3 refuses a retention that is over. */
function lockOf({
  ObjectLockMode,
  ObjectLockRetainUntilDate,
  ObjectLockLegalHoldStatus,
}: Carriage['source']) {
  // Mode and date go together or not at all: a retention that ended an hour ago is left out, one
  // that ends tomorrow is sent. A legal hold does not depend on either.
  const isRetained = ObjectLockRetainUntilDate && ObjectLockRetainUntilDate.getTime() > Date.now();
  return {
    ...(isRetained && { ObjectLockMode, ObjectLockRetainUntilDate }),
    ...(ObjectLockLegalHoldStatus === 'ON' && { ObjectLockLegalHoldStatus }),
  };
}
