import { DeleteObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { isFailedCondition, isMissing, isNotImplemented } from '../../awsErrors.ts';
import { checkSameObject, findObject, isSameObject, type ObjectHead } from '../findObject.ts';
import { lookBeforeRepeating } from './lookBeforeRepeating.ts';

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
  return isSameObject(found, copied) && (await removeFound(client, bucketName, key, copied, condition));
}

/** The same for who has just looked whether the object is unchanged. */
export async function removeFound(
  client: S3Client,
  bucketName: string,
  key: string,
  copied: ObjectHead,
  condition: { IfMatch?: string | undefined } = { IfMatch: copied.ETag },
): Promise<boolean> {
  const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key, ...condition });
  command.middlewareStack.use(lookBeforeRepeating(() => checkSameObject(client, bucketName, key, copied)));
  try {
    await client.send(command);
    return true;
  } catch (error) {
    if (isMissing(error)) return true;
    // AWS means it: the object has changed, or the try before has deleted it.
    if (isFailedCondition(error) && !client.config.isCustomEndpoint)
      return !(await findObject(client, bucketName, key));
    // It has just changed, or the server does not know the condition: another look tells.
    if (condition.IfMatch && (isFailedCondition(error) || isNotImplemented(error)))
      return await removeSource(client, bucketName, key, copied, {});
    if (isFailedCondition(error)) return false;
    throw error;
  }
}
