import type { ObjectHead } from '../findObject.ts';

/** In the order in which they decide whether two objects have the same content. */
export const checksumAlgorithms = ['CRC64NVME', 'CRC32', 'CRC32C', 'SHA1', 'SHA256'] as const;

/** The checksum of an object's whole content. One that was made of its parts' checksums depends on how it was cut. */
export function wholeChecksum(
  object: ObjectHead,
  algorithm: (typeof checksumAlgorithms)[number],
): string | undefined {
  const checksum = object[`Checksum${algorithm}`];
  return checksum?.includes('-') ? undefined : checksum;
}

/** The MD5 of an object's content, where its ETag is that, and not made of its parts or of its encrypted form. */
export function contentMd5({
  ETag,
  ServerSideEncryption,
  SSECustomerAlgorithm,
}: Pick<ObjectHead, 'ETag' | 'ServerSideEncryption' | 'SSECustomerAlgorithm'>): string | undefined {
  const isEncryptedForm = ServerSideEncryption?.startsWith('aws:kms') || SSECustomerAlgorithm;
  const plain = ETag?.replaceAll('"', '').trim().toLowerCase() ?? '';
  return !isEncryptedForm && /^[0-9a-f]{32}$/.test(plain) ? plain : undefined;
}
