/*
 * Sends one HeadObject request and joins its headers to what detectFormat concludes, so the
 * object's content is never fetched. An error of the request goes on to the caller.
 */
import { HeadObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { QueriedObject } from '@corvane/bridge/cost/queries.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { detectFormat } from './detectFormat.ts';

/** Tells what an object seems to be, by its name and its headers. */
export async function describeObject(
  client: S3Client,
  { bucketName, key }: ObjectAddress,
): Promise<QueriedObject> {
  const found = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: key }));
  // Missing headers become 0 or empty texts, which detectFormat can search without checks.
  const { ContentLength: size = 0, ContentType: contentType = '', ContentEncoding = '' } = found;
  return {
    size,
    contentType,
    lastModified: found.LastModified?.toISOString(),
    storageClass: found.StorageClass,
    ...detectFormat(key, contentType, ContentEncoding),
  };
}
