import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';

/** The MD5 that an ETag is, in hexadecimal digits; that of a multipart upload is none. */
export function plainMd5FromETag(eTag: string | undefined): string | undefined {
  const text = bare(eTag).toLowerCase();
  return /^[0-9a-f]{32}$/.test(text) ? text : undefined;
}

/** Whether two ETags name one revision of an object. A proxy on the way may have marked one of them as weak. */
export function isSameRevision(one: string, other: string): boolean {
  return bare(one) === bare(other);
}

/** Whether the object is encrypted in a way that its ETag looks like the MD5 of its content, but is not. */
export function isETagOfCiphertext({
  ServerSideEncryption,
  SSECustomerAlgorithm,
}: Pick<HeadObjectCommandOutput, 'ServerSideEncryption' | 'SSECustomerAlgorithm'>): boolean {
  return Boolean(SSECustomerAlgorithm || ServerSideEncryption?.startsWith('aws:kms'));
}

function bare(eTag = ''): string {
  return eTag.replace(/^W\//, '').replaceAll('"', '').trim();
}
