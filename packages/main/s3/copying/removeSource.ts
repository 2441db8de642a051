import { DeleteObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import {
  isFailedCondition,
  isMissing,
  isPreconditionFailedError,
  refusesCondition,
} from '../../errors/awsErrors.ts';
import { checkSameObject, findObject, isSameObject, type ObjectHead } from '../findObject.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { lookBeforeSending } from './lookBeforeRepeating.ts';

interface Removal {
  /** Somebody has just looked whether the object is unchanged. */
  isLookedAt?: boolean;
  /** Whether the server is asked to look, too. */
  isConditional?: boolean;
  /** Asked right before each try: fails when the object must stay. */
  beforeDeleting?: (() => Promise<unknown>) | undefined;
}

/**
 * Deletes an object that was copied, and tells whether it is gone: one that was changed since then stays. Also in a
 * bucket that keeps versions, where a newer version would seem to be deleted with it.
 */
export async function removeSource(
  client: S3Client,
  bucketName: string,
  key: string,
  copied: ObjectHead,
  { isLookedAt = false, isConditional = true, beforeDeleting }: Removal = {},
): Promise<boolean> {
  if (!isLookedAt) {
    const found = await findObject(client, bucketName, key);
    if (!found) return true;
    if (!isSameObject(found, copied)) return false;
  }
  const condition = isConditional && { IfMatch: copied.ETag };
  const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key, ...condition });
  const look = async (isRepeated: boolean) => {
    if (isRepeated) await checkSameObject(client, bucketName, key, copied);
    await beforeDeleting?.();
  };
  command.middlewareStack.use(lookBeforeSending(look));
  try {
    await client.send(command);
    return true;
  } catch (error) {
    if (isMissing(error)) return true;
    // AWS means what it says: the object has changed, or the try before has deleted it.
    if (isFailedCondition(error) && !client.config.isCustomEndpoint) {
      if (!(await findObject(client, bucketName, key))) return true;
      if (isPreconditionFailedError(error)) return false;
      // Another request for the object is under way.
      throw error;
    }
    // The object has just changed, or the server does not know the condition: another look tells.
    if (isConditional && (isFailedCondition(error) || refusesCondition(error)))
      return await removeSource(client, bucketName, key, copied, { isConditional: false, beforeDeleting });
    if (isFailedCondition(error)) return false;
    throw error;
  }
}

/** Does as `removeSource` with an object that was just looked at, and retries what fails in passing. */
export async function removeLookedAt(
  client: S3Client,
  { bucketName, key }: ObjectAddress,
  copied: ObjectHead,
  beforeDeleting?: Removal['beforeDeleting'],
): Promise<boolean> {
  let isLookedAt = true;
  return await withS3CopyRetry(() => {
    const removal = removeSource(client, bucketName, key, copied, { isLookedAt, beforeDeleting });
    isLookedAt = false;
    return removal;
  });
}
