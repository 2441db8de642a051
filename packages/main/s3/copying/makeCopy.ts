import { isDeepStrictEqual } from 'node:util';
import type { Pluggable } from '@smithy/types';
import { attemptsOf, isFailedCondition, isMissing } from '../../errors/awsErrors.ts';
import { findObject } from '../findObject.ts';
import { checkFree, writeIfFree } from '../writeIfFree.ts';
import { type WriteCondition, writeOnCondition } from '../writeOnCondition.ts';
import { contentMd5 } from './contentChecks.ts';
import { withS3CopyRetry } from './copyRetry.ts';
import type { Copied, CopyTask } from './copyTask.ts';
import { lookBeforeRepeating } from './lookBeforeRepeating.ts';
import type { WrittenObject } from './losableTags.ts';

/** What a copy is, and what tells it from others that come to its key. */
export type Made = Copied & WrittenObject;

/** The copies whose request the client has repeated by itself: its errors do not always tell. */
const repeated = new WeakSet<CopyTask>();

/**
 * Sends the request that makes the new object, under a free name alone where the task wants that. A lost answer is settled by
 * a look at the object, which then has the given ETag if S3 computes it from the content.
 */
export async function makeCopy(
  task: CopyTask,
  ETag: string | undefined,
  write: (condition: WriteCondition) => Promise<Made>,
): Promise<Made> {
  const { client, bucketName, destinationKey, failIfExists, beforeWriting } = task;
  let tries = 0;
  try {
    return await withS3CopyRetry(async () => {
      tries++;
      const condition = (await beforeWriting?.()) ?? {};
      return failIfExists
        ? await writeIfFree(client, bucketName, destinationKey, write)
        : await writeOnCondition({ client, bucketName, key: destinationKey }, condition, write);
    });
  } catch (error) {
    const isRepeated = tries > 1 || attemptsOf(error) > 1 || repeated.has(task);
    // The name is taken, or the parts are gone: perhaps by the try before.
    const made = isRepeated && (isFailedCondition(error) || isMissing(error)) && (await findCopy(task, ETag));
    if (!made) throw error;
    return made;
  }
}

/** For the commands that make a copy: servers other than AWS may overlook the condition when the client repeats one. */
export function lookBeforeCopyingAgain<Input extends object, Output extends object>(
  task: CopyTask,
): Pluggable<Input, Output> {
  const { client, bucketName, destinationKey, failIfExists, beforeWriting } = task;
  return lookBeforeRepeating(async () => {
    repeated.add(task);
    if (failIfExists) await checkFree(client, bucketName, destinationKey);
    await beforeWriting?.();
  });
}

async function findCopy(
  { client, bucketName, destinationKey, source }: CopyTask,
  ETag: string | undefined,
): Promise<Made | undefined> {
  const found = await findObject(client, bucketName, destinationKey);
  if (!found || found.ContentLength !== source.ContentLength) return undefined;
  const isAlike =
    found.ContentType === source.ContentType && isDeepStrictEqual(found.Metadata, source.Metadata);
  if (!isAlike) return undefined;
  const made = { ETag: found.ETag, VersionId: found.VersionId };
  if (found.ETag === ETag) return made;
  return contentMd5(found) && contentMd5({ ...source, ETag }) ? undefined : { ...made, isUnsure: true };
}
