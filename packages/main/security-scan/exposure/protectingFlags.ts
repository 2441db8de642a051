import type { S3Client } from '@aws-sdk/client-s3';
import { publicAccessBlockFlags } from '@corvane/bridge/permissions/publicAccessBlock.ts';

/**
 * What of Block Public Access is to be on. With BlockPublicAcls, Ceph refuses every upload, also its owner's. The others keep
 * strangers out without it.
 */
export function protectingFlags({
  config,
}: Pick<S3Client, 'config'>): (typeof publicAccessBlockFlags)[number][] {
  return publicAccessBlockFlags.filter((flag) => flag !== 'BlockPublicAcls' || !config.isCustomEndpoint);
}
