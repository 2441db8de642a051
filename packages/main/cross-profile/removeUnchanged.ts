import { withS3CopyRetry } from '../s3/copying/copyRetry.ts';
import { removeLookedAt } from '../s3/copying/removeSource.ts';
import type { ObjectHead } from '../s3/findObject.ts';
import { hasOwnVersion, type isSuspended, keepNullVersion } from '../s3/versioning.ts';
import type { Side } from './transferRun.ts';

/**
 * Deletes an object that was just looked at, and answers whether it is gone: one that was changed since then stays. Fails where
 * the deletion would take the place of an older version. `beforeDeleting` is asked right before each try, and fails where the
 * object must stay.
 */
export async function removeUnchanged(
  { client, location }: Side,
  key: string,
  seen: ObjectHead,
  isBucketSuspended: typeof isSuspended,
  beforeDeleting?: () => Promise<unknown>,
): Promise<boolean> {
  const address = { bucketName: location.bucket, key };
  if (hasOwnVersion(seen) && (await isBucketSuspended(client, location.bucket)))
    await withS3CopyRetry(() => keepNullVersion(client, address));
  return await removeLookedAt(client, address, seen, beforeDeleting);
}
