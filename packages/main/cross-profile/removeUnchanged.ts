import {
  hasOwnVersion,
  type isSuspended,
  keepNullVersion,
  type ObjectHead,
  removeLookedAt,
  withS3CopyRetry,
} from '../objects/index.ts';
import type { Side } from './transferRun.ts';

/**
 * Deletes an object that was just looked at, and answers whether it is gone: one that was changed since then stays. Fails where
 * the deletion would take the place of an older version.
 */
export async function removeUnchanged(
  { client, location }: Side,
  key: string,
  seen: ObjectHead,
  isBucketSuspended: typeof isSuspended,
): Promise<boolean> {
  const address = { bucketName: location.bucket, key };
  if (hasOwnVersion(seen) && (await isBucketSuspended(client, location.bucket)))
    await withS3CopyRetry(() => keepNullVersion(client, address));
  return await removeLookedAt(client, address, seen);
}
