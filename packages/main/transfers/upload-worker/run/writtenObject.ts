import type { HeadObjectCommandOutput, S3Client } from '@aws-sdk/client-s3';
import { reconcilePossiblyCompletedUpload } from '../../multipart/index.ts';

/** What S3 says of an object that it has written. */
export type WrittenObject = Pick<HeadObjectCommandOutput, 'ETag' | 'VersionId' | 'ChecksumCRC32'>;

interface SinglePut {
  client: S3Client;
  bucket: string;
  key: string;
  size: number;
  completionToken: string;
  sourceSha256: string;
}

/** In milliseconds: so short that a stopped upload can still tell how it ended. */
const longestLook = 10_000;

/** Looks whether a write has arrived whose answer did not. Throws when that cannot be told. */
export function reconcileSinglePut({
  client,
  sourceSha256: sha256,
  ...object
}: SinglePut): Promise<WrittenObject | undefined> {
  return reconcilePossiblyCompletedUpload(client, { ...object, sha256 }, AbortSignal.timeout(longestLook));
}
