import type { S3Client } from '@aws-sdk/client-s3';

/** AWS checks that it gets the bytes that were hashed; many compatible servers refuse checksums. */
export async function takesChecksums({ config }: S3Client): Promise<boolean> {
  return (await config.requestChecksumCalculation()) === 'WHEN_SUPPORTED';
}

/** A CRC32 as S3 writes it. */
export function crc32ToBase64(crc32: number): string {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(crc32);
  return bytes.toString('base64');
}
