/*
 * Carries out a reviewed plan: it copies old versions back, then marks the added keys as deleted,
 * in up to eight lanes. A `WriteGuard` checks the bucket's versioning before the first write and
 * compares each key with its reviewed state when that key is about to be written. A key that fails
 * is noted and the others go on. Both passes share the counters, the list of failures and the
 * progress.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { RestoreFailure, RestoreOutcome } from '@corvane/bridge/history/restore.ts';
import { isFailedCondition } from '../../errors/awsErrors.ts';
import { changeEach } from '../../requests/changeEach.ts';
import { createAclReader } from '../../s3/access-rights/accessRights.ts';
import { copyVersion } from '../../s3/copying/copyVersion.ts';
import { isCopyOf } from '../../s3/copying/isCopyOf.ts';
import { markDeleted } from '../../s3/markDeleted.ts';
import type { FullPlan } from './planRestore.ts';
import type { PlannedCopy, PlannedDeletion } from './restoreDiff.ts';
import { WriteGuard, writtenSince } from './writeGuard.ts';

const RESTORE_CONCURRENCY = 8;

/** How many keys of a kind the window gets to show. */
const mostShown = 1000;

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
  const failed: RestoreFailure[] = [];
  const lacking: RestoreOutcome['lacking'] = [];
  const counts = { restored: 0, deleted: 0, unchanged: 0 };
  let done = 0;

  const restore = async ({ key, versionId, now, hasSameContent }: PlannedCopy) => {
    const version = { bucketName, key, versionId };
    // Where that cannot be found out, another copy does no harm.
    if (hasSameContent && (await isCopyOf(client(), version, readAcl).catch(() => false))) return 'unchanged';
    // Passed on as a function, so that the look at the key happens just before the write. A result
    // fetched earlier could miss what was written in the meantime.
    const beforeWriting = async () => (await guard.findReviewed(key, now)).condition;
    const { lacks } = await copyVersion(client(), version, { readAcl, beforeWriting });
    // Such a key still counts as restored: its copy was made, and `lacking` tells what the copy is
    // without.
    if (lacks) lacking.push({ key, lacks });
    return 'restored';
  };

  const remove = async ({ key, now }: PlannedDeletion) => {
    const find = () => guard.findReviewed(key, now);
    return (await markDeleted(client, { bucketName, key }, find)) ? 'deleted' : 'unchanged';
  };

  const run = async <Target extends { key: string }>(
    action: RestoreFailure['action'],
    targets: Target[],
    change: (target: Target) => Promise<keyof typeof counts>,
  ) => {
    const otherwise = action === 'copy' ? 'Copy failed' : 'Delete failed';
    const outcome = await changeEach(targets, { lanes: RESTORE_CONCURRENCY, otherwise }, async (target) => {
      try {
        // The counter is read after the `await` has finished, so lanes that overlap do not lose
        // each other's increments.
        counts[await change(target)]++;
      } catch (error) {
        // A failed condition means that the key changed between the look and the write, so the
        // bare S3 error is replaced by one that says so.
        throw isFailedCondition(error) ? writtenSince() : error;
      } finally {
        // Failed keys count as done, too. The number runs on across both passes: with 3 copies and
        // 2 deletions, the first deletion reports 4 of 5.
        onProgress(++done, toRestore.length + toDelete.length);
      }
    });
    for (const { key, error, code } of outcome.failed) failed.push({ key, action, error, code });
  };

  // The deletions wait for all copies to end, but not for all of them to succeed.
  await run('copy', toRestore, restore);
  await run('delete', toDelete, remove);
  // Success and the two counts are taken from the full lists; the lists handed out end at 1000
  // keys each.
  return {
    ...counts,
    success: failed.length === 0,
    failedCount: failed.length,
    failed: failed.slice(0, mostShown),
    lackingCount: lacking.length,
    lacking: lacking.slice(0, mostShown),
  };
}
