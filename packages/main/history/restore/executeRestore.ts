import {
  DeleteObjectCommand,
  type DeleteObjectCommandInput,
  type DeleteObjectCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { RestoreFailure, RestoreOutcome } from '@corvane/bridge/history/restore.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { isFailedCondition } from '../../awsErrors.ts';
import { changeEach } from '../../changeEach.ts';
import {
  copyVersion,
  createAclReader,
  isCopyOf,
  lookBeforeRepeating,
  withS3CopyRetry,
} from '../../objects/index.ts';
import { type WriteCondition, writeOnCondition } from '../../writeOnCondition.ts';
import type { FullPlan } from './planRestore.ts';
import type { PlannedCopy, PlannedDeletion } from './restoreDiff.ts';
import { WriteGuard, writtenSince } from './writeGuard.ts';

const RESTORE_CONCURRENCY = 8;

/** How many failures the window gets to show. */
const mostFailures = 1000;

/** Does what a plan says, first the copies, and tells after each key how many are done. */
export async function executeRestore(
  client: () => S3Client,
  plan: FullPlan,
  onProgress: (done: number, total: number) => void,
): Promise<RestoreOutcome> {
  const { bucketName, toRestore, toDelete } = plan;
  const guard = new WriteGuard(client, plan);
  await guard.checkVersioning();
  const readAcl = createAclReader();
  const lacking: RestoreOutcome['lacking'] = [];
  const counts = { restored: 0, deleted: 0, unchanged: 0 };
  let done = 0;

  const restore = async ({ key, versionId, now, hasSameContent }: PlannedCopy) => {
    const version = { bucketName, key, versionId };
    // Where that cannot be found out, another copy does no harm.
    if (hasSameContent && (await isCopyOf(client(), version, readAcl).catch(() => false))) return 'unchanged';
    const beforeWriting = async () => (await guard.findReviewed(key, now)).condition;
    const { lacks } = await copyVersion(client(), version, { readAcl, beforeWriting });
    if (lacks) lacking.push({ key, lacks });
    return 'restored';
  };

  const remove = async ({ key, now }: PlannedDeletion) => {
    const look = () => guard.findReviewed(key, now);
    const { isThere, condition } = await withS3CopyRetry(look);
    if (!isThere) return 'unchanged';
    await markDeleted(client, { bucketName, key }, condition, async () => (await look()).isThere);
    return 'deleted';
  };

  const run = <Target extends { key: string }>(
    targets: Target[],
    otherwise: string,
    change: (target: Target) => Promise<keyof typeof counts>,
  ) =>
    changeEach(targets, { lanes: RESTORE_CONCURRENCY, otherwise }, async (target) => {
      try {
        counts[await change(target)]++;
      } catch (error) {
        throw isFailedCondition(error) ? writtenSince() : error;
      } finally {
        onProgress(++done, toRestore.length + toDelete.length);
      }
    });

  const copies = await run(toRestore, 'Copy failed', restore);
  const deletions = await run(toDelete, 'Delete failed', remove);
  const failedCount = copies.failed.length + deletions.failed.length;
  return {
    ...counts,
    success: failedCount === 0,
    failedCount,
    failed: [...describe(copies.failed, 'copy'), ...describe(deletions.failed, 'delete')].slice(
      0,
      mostFailures,
    ),
    lackingCount: lacking.length,
    lacking: lacking.slice(0, mostFailures),
  };
}

/** Writes one delete marker, also when the answer gets lost. */
async function markDeleted(
  client: () => S3Client,
  { bucketName, key }: ObjectAddress,
  condition: WriteCondition,
  isThere: () => Promise<boolean>,
): Promise<void> {
  let isMade = false;
  const look = async () => {
    isMade = !(await isThere());
    if (isMade) throw new Error('It is deleted already.');
  };
  const repetition = lookBeforeRepeating<DeleteObjectCommandInput, DeleteObjectCommandOutput>(look);
  const remove = ({ IfMatch }: WriteCondition) => {
    const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key, IfMatch });
    command.middlewareStack.use(repetition);
    return client().send(command);
  };
  try {
    await withS3CopyRetry(() => writeOnCondition({ client: client(), bucketName, key }, condition, remove));
  } catch (error) {
    if (!isMade) throw error;
  }
}

const describe = (failed: readonly Omit<RestoreFailure, 'action'>[], action: RestoreFailure['action']) =>
  failed.slice(0, mostFailures).map(({ key, error, code }) => ({ key, action, error, code }));
