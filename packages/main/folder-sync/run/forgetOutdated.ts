import { hasCode, isDefiniteRefusal } from '../../awsErrors.ts';
import { listPage } from '../../objects/index.ts';
import { keyOf, type RunScope, untilStopped } from '../steps/step.ts';

/**
 * Forgets what is known of a profile's files where it is of another folder, or of a bucket that was emptied since. A backup that
 * was restored counts as another folder: what it lacks was not deleted, and its files may be older than their objects.
 */
export async function forgetOutdated(
  scope: RunScope,
  { signal, looksAtBucket }: { signal: AbortSignal; looksAtBucket: boolean },
): Promise<void> {
  const { profile, isOtherFolder } = scope;
  const { hashCaches } = scope.store;
  if (hashCaches.countHashEntries(profile.id) === 0) return;
  if (isOtherFolder || (looksAtBucket && (await untilStopped(signal, isEmptied(scope)))))
    hashCaches.clearHashCache(profile.id);
}

/** Also fails when there is no such bucket. */
async function isEmptied(scope: RunScope): Promise<boolean> {
  const { client, profile } = scope;
  try {
    const page = await listPage(client, { Bucket: profile.bucketName, Prefix: keyOf(scope, ''), MaxKeys: 1 });
    return !page.Contents?.length;
  } catch (error) {
    // Not everybody may look.
    if (hasCode(error, 'NoSuchBucket') || !isDefiniteRefusal(error)) throw error;
    return false;
  }
}
