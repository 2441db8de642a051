import { stat } from 'node:fs/promises';
import { HeadObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { contentMd5 } from '../../../s3/copying/contentChecks.ts';
import { hashFileSha256, readMultipartSourceIdentity, SOURCE_SHA_METADATA } from '../../multipart/index.ts';

/** Whether an object is a file's upload, as one whose end could not be noted down before the program ended. */
export async function isWrittenAlready(
  client: S3Client,
  { bucketName, s3Key, filePath }: { bucketName: string; s3Key: string; filePath: string },
): Promise<boolean> {
  const object = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: s3Key }));
  const digest = object.Metadata?.[SOURCE_SHA_METADATA];
  if (!digest || object.ContentLength !== (await stat(filePath)).size) return false;
  if (digest !== (await hashFileSha256(filePath))) return false;
  // Mount programs keep what was noted about the content before they saved it.
  const md5 = contentMd5(object);
  if (!md5) return true;
  return (await readMultipartSourceIdentity(filePath, undefined, undefined, { md5: true })).md5 === md5;
}
