import { CopyObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { CopyRequest } from '@corvane/bridge/objects/browsing.ts';
import { refuse } from '../../answer.ts';
import { attemptsOf, httpStatusOf, isAccessDenied, isFailedCondition } from '../../awsErrors.ts';
import { uninterrupted } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import type { WriteCondition } from '../../writeOnCondition.ts';
import { findObject, headObject, type ObjectHead } from '../findObject.ts';
import { writeIfFree } from '../writeIfFree.ts';
import { createAclReader } from './accessRights.ts';
import { type Copied, copyInParts } from './copyInParts.ts';
import { s3PartLimits } from './copyParts.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { type CopyOptions, type CopyTask, sourceOf, storageOf } from './copyTask.ts';

export const destinationExists = refuse('An object with that name already exists.', 'DestinationExists');

export type CopyOutcome = ({ success: true; source: ObjectHead } & Copied) | CodedFailure;

/**
 * Copies an object within its bucket, without its bytes passing through here, and looks whether it has arrived
 * whole. Copies only what it found at the start: a source that changes meanwhile makes it fail.
 */
export async function copyS3Object(
  client: S3Client | null,
  { bucketName, sourceKey, destinationKey }: CopyRequest,
  options: CopyOptions = {},
): Promise<CopyOutcome> {
  if (!client) return refuse('S3 client not initialized');
  if (sourceKey === destinationKey) {
    return refuse('Source and destination keys are identical — refusing to copy a key onto itself.');
  }
  try {
    const source = await withS3CopyRetry(() => headObject(client, bucketName, sourceKey));
    const acl = await withS3CopyRetry(() => createAclReader()(client, { bucketName, key: sourceKey }));
    const task = { ...options, client, bucketName, sourceKey, destinationKey, source, acl };
    const copied = await copyWithRights(task).catch((error) => explain(task, error));
    if ('success' in copied) return copied;
    await uninterrupted(() => verify(task));
    return { success: true, source, ...copied };
  } catch (error) {
    return refuse(messageOf(error) || 'Unknown error during copy operation');
  }
}

/** Whoever may not give the copy the rights of its source gets one without. */
export async function copyWithRights(task: CopyTask): Promise<Copied> {
  const { source, acl, limits = s3PartLimits } = task;
  const copy = (source.ContentLength ?? 0) >= limits.singleCopyLimit ? copyInParts : copyAtOnce;
  try {
    return await copy(task);
  } catch (error) {
    if (!Object.keys(acl).length || !isAccessDenied(error)) throw error;
    const copied = await copy({ ...task, acl: {} });
    return { ...copied, lacks: `its access rights (ACL), which could not be set (${messageOf(error)})` };
  }
}

async function copyAtOnce(task: CopyTask): Promise<Copied> {
  const { client, bucketName, destinationKey, source, acl, failIfExists } = task;
  const copy = (condition: WriteCondition = {}) =>
    client.send(
      new CopyObjectCommand({
        ...sourceOf(task),
        ...storageOf(source),
        ...acl,
        ...condition,
        Bucket: bucketName,
        Key: destinationKey,
        MetadataDirective: 'COPY',
        // Tags are copied without being asked for. Servers other than AWS may refuse to hear of these.
        ...(!client.config.isCustomEndpoint && { TaggingDirective: 'COPY', ChecksumAlgorithm: 'CRC32' }),
      }),
    );
  let tries = 0;
  try {
    const { CopyObjectResult } = await withS3CopyRetry(() => {
      tries++;
      return failIfExists ? writeIfFree(client, bucketName, destinationKey, copy) : copy();
    });
    return { checksumCRC32: CopyObjectResult?.ChecksumCRC32 };
  } catch (error) {
    const isRepeated = tries > 1 || attemptsOf(error) > 1;
    if (isRepeated && isFailedCondition(error) && (await hasArrived(task))) return {};
    throw error;
  }
}

/** Whether the name is taken by this very copy: the answer to an earlier try may have been lost. */
async function hasArrived({ client, bucketName, destinationKey, source }: CopyTask): Promise<boolean> {
  const found = await findObject(client, bucketName, destinationKey);
  return found?.ETag === source.ETag && found?.ContentLength === source.ContentLength;
}

/** Finds out which condition made S3 refuse a copy: that the name is free, or that the source is unchanged. */
async function explain({ client, bucketName, destinationKey, failIfExists }: CopyTask, error: unknown) {
  if (!failIfExists || !isFailedCondition(error)) throw error;
  if (await findObject(client, bucketName, destinationKey)) return destinationExists;
  if (httpStatusOf(error) !== 412) throw error;
  return refuse('The object was changed while it was being copied. Look at it again, then retry.');
}

/** Looks whether all has arrived. What has stays in any case. */
async function verify({ client, bucketName, destinationKey, source }: CopyTask): Promise<void> {
  const { ContentLength: size = 0 } = source;
  const { ContentLength: found = -1 } = await withS3CopyRetry(() =>
    headObject(client, bucketName, destinationKey),
  ).catch((error) => {
    const reason = messageOf(error) || 'unknown';
    throw new Error(`Copy completed but destination HeadObject failed: ${reason}`);
  });
  if (found === size) return;
  throw new Error(`Copy verification failed: expected ${size} bytes at destination, got ${found}`);
}
