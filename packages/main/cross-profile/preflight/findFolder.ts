import type { S3Client } from '@aws-sdk/client-s3';
import { isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import type { RequiredTransfer } from '../request/requiredTransfer.ts';

/**
 * The folder that a destination prefix names without its "/". Nothing where there is none: then the prefix begins the names of
 * the objects.
 */
export async function findFolder(
  client: S3Client,
  { operation, strategy, destination: { bucket, prefix, objectKey } }: RequiredTransfer,
): Promise<string | undefined> {
  const namesObjects = objectKey === undefined && operation !== 'migrate-bucket' && strategy !== 'managed';
  if (!prefix || prefix.endsWith('/') || !namesObjects) return undefined;
  const folder = `${prefix}/`;
  try {
    const { Contents, CommonPrefixes } = await listPage(client, {
      Bucket: bucket,
      Prefix: folder,
      Delimiter: '/',
      MaxKeys: 1,
    });
    return Contents?.length || CommonPrefixes?.length ? folder : undefined;
  } catch (error) {
    // Who may only write there still sees what the first object will be called.
    if (isDefiniteRefusal(error)) return undefined;
    throw error;
  }
}
