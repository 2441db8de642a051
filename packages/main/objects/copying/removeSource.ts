import { DeleteObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { isFailedCondition, isMissing, isNotImplemented } from '../../awsErrors.ts';
import { findObject, isSameObject, type ObjectHead } from '../findObject.ts';

/**
 * Deletes an object that was copied, and tells whether it is gone: one that was changed since then stays. Also in a
 * bucket that keeps versions, where a newer version would seem to be deleted with it.
 */
export async function removeSource(
  client: S3Client,
  bucketName: string,
  key: string,
  copied: ObjectHead,
  condition: { IfMatch?: string | undefined } = { IfMatch: copied.ETag },
): Promise<boolean> {
  const found = await findObject(client, bucketName, key);
  if (!found) return true;
  if (!isSameObject(found, copied)) return false;
  try {
    await client.send(new DeleteObjectCommand({ Bucket: bucketName, Key: key, ...condition }));
    return true;
  } catch (error) {
    if (isMissing(error)) return true;
    const isUnsure = isFailedCondition(error) || isNotImplemented(error);
    if (!condition.IfMatch || !isUnsure) throw error;
    // It has just changed, or the server does not know the condition: another look tells.
    return await removeSource(client, bucketName, key, copied, {});
  }
}
