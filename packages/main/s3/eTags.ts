import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';

type ETag = string | null | undefined;

/** Whether two answers name the same ETag. Servers differ in the quotes around it, and a proxy may have marked one as weak. */
export function isSameETag(one: ETag, other: ETag): boolean {
  return one === other || bareETag(one) === bareETag(other);
}

/** The MD5 that an ETag is, in hexadecimal digits; that of a multipart upload is none. */
export function plainMd5FromETag(eTag: string | undefined): string | undefined {
  const text = bareETag(eTag).toLowerCase();
  return /^[0-9a-f]{32}$/.test(text) ? text : undefined;
}

/** Whether the object is encrypted in a way that its ETag looks like the MD5 of its content, but is not. */
export function isETagOfCiphertext({
  ServerSideEncryption,
  SSECustomerAlgorithm,
}: Pick<HeadObjectCommandOutput, 'ServerSideEncryption' | 'SSECustomerAlgorithm'>): boolean {
  return Boolean(SSECustomerAlgorithm || ServerSideEncryption?.startsWith('aws:kms'));
}

/** An ETag as users see it, without quotes; empty when there is none. */
export function bareETag(eTag: ETag): string {
  return eTag?.replace(/^W\//, '').replaceAll('"', '').trim() ?? '';
}
