import { CopyObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { CopyRequest } from '@corvane/bridge/objects/browsing.ts';
import { uninterrupted } from '../../connections/index.ts';
import {
  extractAwsErrorCode,
  httpStatusOf,
  isAccessDenied,
  isFailedCondition,
  isNotImplemented,
} from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';
import { isOpenToAll } from '../access-rights/isOpenToAll.ts';
import { findObject, headObject, type ObjectHead } from '../findObject.ts';
import { repeatHeaders } from '../repeatHeaders.ts';
import { isSuspended } from '../versioning.ts';
import { wholeChecksumAlgorithm } from './contentChecks.ts';
import { refusedWithAcl, withAdvice } from './copyErrors.ts';
import { completeCopy, copyInParts, readLeftTags } from './copyInParts.ts';
import { s3PartLimits } from './copyParts.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import { type Copied, type CopyOptions, type CopyTask, contentOf, sourceOf, storageOf } from './copyTask.ts';
import type { WrittenObject } from './losableTags.ts';
import { lookBeforeCopyingAgain, type Made, makeCopy } from './makeCopy.ts';
import { readSource } from './readSource.ts';

export const destinationExists = refuse('An object with that name already exists.', 'DestinationExists');

export type CopyOutcome = ({ success: true; source: ObjectHead } & Made) | CodedFailure;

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
    const found = await readSource(client, { bucketName, key: sourceKey });
    const task = { isSuspended, ...options, client, bucketName, sourceKey, destinationKey, ...found };
    const copied = await copyWithRights(task).catch((error) => explain(task, error));
    if ('success' in copied) return copied;
    await uninterrupted(() => verify(task));
    return { success: true, source: found.source, ...copied };
  } catch (error) {
    return refuse(messageOf(error) || `The object could not be copied: ${extractAwsErrorCode(error)}`);
  }
}

/** Whoever may not give the copy the rights of its source gets one without, and hears of it. */
export async function copyWithRights(task: CopyTask): Promise<Made> {
  const { acl, mustBeWhole } = task;
  const copy = isCopiedInParts(task) ? copyInParts : copyAtOnce;
  try {
    const [copied, wasOpen] = await Promise.all([copy(task), isOpen(task)]);
    return wasOpen && (await isCopyClosed(task)) ? without(copied, accessForAll) : copied;
  } catch (error) {
    const isAclRefused =
      Object.keys(acl ?? {}).length > 0 && (isAccessDenied(error) || isNotImplemented(error));
    if (!isAclRefused) throw withAdvice(error);
    if (mustBeWhole) throw refusedWithAcl(error);
    const copied = await copy({ ...task, acl: {} });
    return without(copied, `its access rights (ACL), which could not be set (${messageOf(error)})`);
  }
}

/**
 * Brings a copy to its end that was made by an earlier run, or whose answer was lost. Answers what it lacks of its source, and
 * why.
 */
export async function finishCopy(task: CopyTask, made: WrittenObject): Promise<string | undefined> {
  const isWithoutTags = isCopiedInParts(task) || (await isDescribedAnew(task));
  const lacks = isWithoutTags ? await completeCopy(task, made) : undefined;
  const isLost = (await isOpen(task)) && (await isCopyClosed(task));
  return isLost ? without({ lacks }, accessForAll).lacks : lacks;
}

export function isCopiedInParts({ source, limits = s3PartLimits }: CopyTask): boolean {
  return (source.ContentLength ?? 0) >= limits.singleCopyLimit;
}

/**
 * Where versioning is suspended, Ceph may keep a copy as a mere name of its source: what replaces or deletes that does so with
 * the copy, too. Not when the copy gets a description of its own, but then it has no tags.
 */
async function isDescribedAnew(task: CopyTask): Promise<boolean> {
  const { client, bucketName, isSuspended, hasOwnDescription } = task;
  if (hasOwnDescription) return true;
  return client.config.isCustomEndpoint === true && (await isSuspended?.(client, bucketName)) === true;
}

const accessForAll = 'its access for everybody, since its access rights (ACL) could not be read';

const without = <Copy extends Copied>(copied: Copy, what: string): Copy => ({
  ...copied,
  lacks: copied.lacks ? `${copied.lacks}, and without ${what}` : what,
});

/** Whether everybody can read the source. Asked only where the rights themselves are not known. */
async function isOpen({ client, bucketName, sourceKey, sourceVersionId, acl }: CopyTask): Promise<boolean> {
  const source = { bucketName, key: sourceKey, versionId: sourceVersionId };
  return !acl && (await isOpenToAll(client, source)) === true;
}

async function isCopyClosed({ client, bucketName, destinationKey: key }: CopyTask): Promise<boolean> {
  return (await isOpenToAll(client, { bucketName, key })) === false;
}

async function copyAtOnce(task: CopyTask): Promise<Made> {
  const { client, bucketName, destinationKey, source, acl } = task;
  const ChecksumAlgorithm = wholeChecksumAlgorithm(source) ?? 'CRC32';
  const isAnew = await isDescribedAnew(task);
  const known = isAnew && client.config.isCustomEndpoint ? await readLeftTags(task) : undefined;
  const made = await makeCopy(task, source.ETag, async (condition) => {
    const command = new CopyObjectCommand({
      ...sourceOf(task),
      ...storageOf(source),
      ...acl,
      ...condition,
      Bucket: bucketName,
      Key: destinationKey,
      ...(isAnew && contentOf(source)),
      MetadataDirective: isAnew ? 'REPLACE' : 'COPY',
      // Tags are copied without being asked for. Servers other than AWS may refuse to hear of these.
      ...(!client.config.isCustomEndpoint && { TaggingDirective: 'COPY', ChecksumAlgorithm }),
    });
    command.middlewareStack.use(repeatHeaders(isAnew ? source : undefined));
    command.middlewareStack.use(lookBeforeCopyingAgain(task));
    const { CopyObjectResult, VersionId } = await client.send(command);
    return { checksumCRC32: CopyObjectResult?.ChecksumCRC32, ETag: CopyObjectResult?.ETag, VersionId };
  });
  return known ? { ...made, lacks: await completeCopy(task, made, known) } : made;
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
