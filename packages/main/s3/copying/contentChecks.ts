import { isETagOfCiphertext, plainMd5FromETag } from '../eTags.ts';
import type { ObjectHead } from '../findObject.ts';

/** What S3 tells of an object, as far as it is known. */
type Described = Partial<ObjectHead>;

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

/** By which the content of a copy can be compared with an object. */
export function wholeChecksumAlgorithm(object: ObjectHead): (typeof checksumAlgorithms)[number] | undefined {
  return checksumAlgorithms.find((algorithm) => wholeChecksum(object, algorithm));
}

/** The MD5 of an object's content, where its ETag is that, and not made of its parts or of its encrypted form. */
export function contentMd5(object: Described): string | undefined {
  const isWeak = object.ETag?.startsWith('W/');
  return isWeak || isETagOfCiphertext(object) ? undefined : plainMd5FromETag(object.ETag);
}

/** Under this name uploads note the MD5 of the bytes that their other notes are about, where somebody relies on these later. */
export const CONTENT_MD5_METADATA = 'content-md5';

/**
 * Whether an object surely has other bytes than those that its notes are about: mount programs keep the metadata of what they save.
 * Not every ETag tells it.
 */
export function hasOutdatedNotes(object: Described): boolean {
  const noted = object.Metadata?.[CONTENT_MD5_METADATA]?.toLowerCase();
  const md5 = contentMd5(object);
  return noted !== undefined && md5 !== undefined && noted !== md5;
}
