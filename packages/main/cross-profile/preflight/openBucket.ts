import { HeadBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { isAccessDenied, isDefiniteRefusal, isMissing } from '../../errors/awsErrors.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { clientFor } from './clientFor.ts';

interface OpenedBucket {
  exists: boolean;
  /** The AWS account that owns it; nothing when that is not known. */
  owner?: string | undefined;
}

/** Finds out whether a bucket can be opened, and whether it belongs to the account that opens it. */
export async function openBucket(
  client: S3Client,
  location: CrossProfileLocation,
  ownAccount: string | undefined,
  signal: AbortSignal,
): Promise<OpenedBucket> {
  const owner = location.expectedBucketOwner || ownAccount;
  try {
    return { exists: await isThere(clientFor(client, signal, owner), location), owner };
  } catch (error) {
    if (location.expectedBucketOwner || !owner || !isAccessDenied(error)) throw error;
    // Somebody else may have shared it.
    return { exists: await isThere(clientFor(client, signal), location) };
  }
}

async function isThere(client: S3Client, { bucket, prefix }: CrossProfileLocation): Promise<boolean> {
  try {
    await client.send(new HeadBucketCommand({ Bucket: bucket }));
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    if (!isDefiniteRefusal(error)) throw error;
  }
  // That refusal has no words, and it also meets those who may see this folder only.
  await listPage(client, { Bucket: bucket, Prefix: prefix, MaxKeys: 1 });
  return true;
}
