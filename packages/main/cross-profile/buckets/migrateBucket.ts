import { readObjectLock } from '../../bucket-settings/index.ts';
import { hasCode, isDefiniteRefusal, isNotImplemented } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { deleteBucket, sendCreation } from '../../objects/index.ts';
import { findBucket } from '../../s3/findBucket.ts';
import { requireVersioning } from '../histories/listHistories.ts';
import type { Side, TransferRun } from '../transferRun.ts';
import { copySettings } from './copySettings.ts';
import { findContent } from './findContent.ts';

/**
 * Makes the destination bucket unless there is one, and copies the chosen settings of the source bucket. To be called before
 * the first object of each run: it leaves alone what an earlier one has done.
 */
export async function prepareDestinationBucket(run: TransferRun): Promise<void> {
  const isEmpty = (await makeBucket(run)) || (await isKnownToBeEmpty(run));
  await copySettings(run, isEmpty);
  if (run.job.options.versionMode === 'all') await requireVersioning(run.source, run.destination);
}

/** Deletes the source bucket if the user wants that and nothing at all is left in it. Otherwise tells why it stays. */
export async function removeEmptiedBucket(run: TransferRun, failedObjects: number): Promise<void> {
  const { source, job, signal } = run;
  if (!job.options.deleteSourceBucketWhenEmpty) return;
  try {
    const rest = failedObjects ? 'objects' : await findContent(source);
    if (!rest) await deleteBucket(() => source.client, source.location.bucket);
    else if (rest === 'objects')
      run.warn(
        'The source bucket was not deleted because objects, versions, delete markers, or transfer failures remain.',
      );
    else run.warn(`The source bucket was not deleted because ${rest} remain in it.`);
  } catch (error) {
    signal.throwIfAborted();
    run.warn(
      `Objects were transferred, but the empty source bucket could not be deleted: ${messageOf(error) || 'unknown error'}`,
    );
  }
}

/** Answers whether there was none. */
async function makeBucket({ source, destination }: TransferRun): Promise<boolean> {
  const { client, location } = destination;
  const bucketName = location.bucket;
  const taken = await findBucket(client, bucketName);
  if (taken === 'open') return false;
  if (taken !== 'free')
    throw codedError(
      'AccessDenied',
      `The destination's profile cannot open the bucket "${bucketName}". It may belong to somebody else.`,
    );
  const region = await client.config.region();
  const create = (objectLockEnabled: boolean) =>
    sendCreation(() => client, { bucketName, region, objectLockEnabled }, true);
  const isLocking = await hasObjectLock(source);
  try {
    await create(isLocking);
  } catch (error) {
    if (!isLocking || !isNotImplemented(error)) throw error;
    await create(false);
  }
  return true;
}

/** Many servers give Object Lock to new buckets only. Who may not know whether the source has it reads so with its settings. */
async function hasObjectLock({ client, location }: Side): Promise<boolean> {
  try {
    return (await readObjectLock(client, location.bucket))?.ObjectLockEnabled === 'Enabled';
  } catch (error) {
    if (isDefiniteRefusal(error) || hasCode(error, 'InvalidResponse')) return false;
    throw error;
  }
}

/** Where nobody can tell, the bucket may be in use. */
async function isKnownToBeEmpty({ destination, signal }: TransferRun): Promise<boolean> {
  try {
    return !(await findContent(destination));
  } catch (error) {
    signal.throwIfAborted();
    console.warn('[cross-profile] Nobody knows whether the destination bucket is empty:', messageOf(error));
    return false;
  }
}
