import { type BucketWebsite, noWebsite } from '@corvane/bridge/bucket-settings/website.ts';
import type { Answer } from '@corvane/bridge/failure.ts';
import { type ReadOptions, useRead } from '../../requests/index.ts';

/** A bucket that is no website has neither a `config` nor an address. */
export async function readBucketWebsite(bucketName: string): Promise<Answer<Partial<BucketWebsite>>> {
  const reply = await api.getBucketWebsite({ bucketName });
  return !reply.success && reply.code === noWebsite ? { success: true } : reply;
}

/** Whether a bucket is a website, and where: the answer of `readBucketWebsite`, kept for some minutes. */
export function useBucketWebsite(bucketName: string, { enabled = true }: Pick<ReadOptions, 'enabled'> = {}) {
  return useRead({
    key: ['bucketWebsite', bucketName],
    request: () => readBucketWebsite(bucketName),
    reason: 'Failed to fetch website configuration',
    enabled: enabled && bucketName !== '',
    staleTime: 5 * 60_000,
  });
}
