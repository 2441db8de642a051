import { isDefiniteRefusal } from '../../errors/awsErrors.ts';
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

/**
 * Under these names uploads note what tells the bytes that their other notes are about, where somebody relies on these later. S3 has
 * no MD5 of what it encrypts with a key of its own.
 */
export const CONTENT_MD5_METADATA = 'content-md5';
export const CONTENT_CRC32_METADATA = 'mirelo-source-crc32';

/**
 * Whether an object surely has other bytes than those that its notes are about: mount programs keep the metadata of what they save.
 * Not every answer tells it.
 */
export function hasOutdatedNotes(object: Described): boolean {
  const { [CONTENT_MD5_METADATA]: notedMd5, [CONTENT_CRC32_METADATA]: notedCrc32 } = object.Metadata ?? {};
  const md5 = contentMd5(object);
  if (md5 && notedMd5) return notedMd5.toLowerCase() !== md5;
  // What has only another checksum was written by another program.
  const hasChecksum = checksumAlgorithms.some((algorithm) => object[`Checksum${algorithm}`]);
  return hasChecksum && notedCrc32 !== undefined && object.ChecksumCRC32 !== notedCrc32;
}

/** Looks again at an object whose notes only a checksum can prove. Who may not see that has to believe them. */
export async function withProof<Found extends ObjectHead | undefined>(
  found: Found,
  look: (more: { ChecksumMode: 'ENABLED' }) => Promise<Found>,
): Promise<Found> {
  if (!found?.Metadata?.[CONTENT_CRC32_METADATA] || contentMd5(found)) return found;
  return await look({ ChecksumMode: 'ENABLED' }).catch((error) => {
    if (isDefiniteRefusal(error)) return found;
    throw error;
  });
}
