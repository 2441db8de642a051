/*
 * Lists all keys behind a prefix first, then copies them one by one in several lanes through
 * copyOneObjectVerified. The set of keys is shared: it gives the total, shows which destinations
 * are themselves still sources, and in the end, without the failed ones, is the list of what was
 * copied.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type {
  CrossBucketPrefixCopy,
  PrefixCopyProgress,
  PrefixCopyResult,
} from '@corvane/bridge/two-panes/crossBucketCopy.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { listBehind } from '../../s3/listing/listBehind.ts';
import { copyOneObjectVerified } from './copyOneObjectVerified.ts';

/**
 * Also the number of finished objects after which progress is told.
 */
const lanes = 10;

/** Copies all objects whose keys begin with a text, and tells of each whether it has arrived. */
export async function copyPrefix(
  getClient: () => S3Client,
  { sourceBucket, sourcePrefix, destBucket, destPrefix }: CrossBucketPrefixCopy,
  onProgress: (progress: PrefixCopyProgress) => void,
): Promise<PrefixCopyResult> {
  const folder = { Bucket: sourceBucket, Prefix: sourcePrefix };
  // It must be complete before the first copy, or the check for replaced sources would miss keys.
  const keys = new Set<string>();
  for await (const page of listBehind(getClient(), folder, undefined, 'Nothing was copied.'))
    for (const { key } of page) keys.add(key);

  const progress: PrefixCopyProgress = { done: 0, total: keys.size, copied: 0, failed: 0 };
  const copy = async (sourceKey: string) => {
    // With "photos" and "new/" as prefixes, "photos2/a" becomes "new/2/a".
    const destKey = destPrefix + sourceKey.slice(sourcePrefix.length);
    // A key that stays the same is let through here, as copyOneObjectVerified refuses it with a
    // message of its own.
    if (sourceBucket === destBucket && destKey !== sourceKey && keys.has(destKey))
      throw new Error(`This would replace "${destKey}", which is to be copied itself.`);
    await copyOneObjectVerified(getClient(), { sourceBucket, sourceKey, destBucket, destKey });
  };
  const { failed } = await changeEach(
    Array.from(keys, (key) => ({ key })),
    { lanes, otherwise: 'CopyObject failed' },
    async ({ key }) => {
      // Failed until proven otherwise, so that finally counts an error rightly while it passes on
      // to changeEach.
      let outcome: 'copied' | 'failed' = 'failed';
      try {
        await copy(key);
        outcome = 'copied';
      } finally {
        progress[outcome] += 1;
        progress.done += 1;
        // For 25 objects this tells of 10, 20 and 25; for none, of nothing. The copy keeps later
        // counts out of what was told.
        if (progress.done % lanes === 0 || progress.done === keys.size) onProgress({ ...progress });
      }
    },
  );
  for (const { key } of failed) keys.delete(key);
  return {
    success: true,
    copied: keys.size,
    failed: failed.length,
    copiedKeys: [...keys],
    failedKeys: failed.map(({ key, error }) => ({ key, error })),
  };
}
