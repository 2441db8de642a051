import { DeleteObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { RestoreOutcome } from '@corvane/bridge/history/restore.ts';
import { changeEach } from '../../changeEach.ts';
import { copyVersion, createAclReader, isCopyOf, lookBeforeRepeating } from '../../objects/index.ts';
import type { FullPlan } from './planRestore.ts';
import type { PlannedCopy, PlannedDeletion } from './restoreDiff.ts';
import { WriteGuard } from './writeGuard.ts';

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
    const beforeWriting = () => guard.findReviewed(key, now);
    const { lacks } = await copyVersion(client(), version, { readAcl, beforeWriting });
    if (lacks) lacking.push({ key, lacks });
    return 'restored';
  };

  const remove = async ({ key, now }: PlannedDeletion) => {
    if (!(await guard.findReviewed(key, now))) return 'unchanged';
    const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key });
    let isMade = false;
    const look = async () => {
      isMade = !(await guard.findReviewed(key, now));
      if (isMade) throw new Error('It is deleted already.');
    };
    command.middlewareStack.use(lookBeforeRepeating(look));
    await client()
      .send(command)
      .catch((error) => {
        if (!isMade) throw error;
      });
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
      } finally {
        onProgress(++done, toRestore.length + toDelete.length);
      }
    });

  const copies = await run(toRestore, 'Copy failed', restore);
  const deletions = await run(toDelete, 'Delete failed', remove);
  const failed = [
    ...copies.failed.map((failure) => ({ ...failure, action: 'copy' as const })),
    ...deletions.failed.map((failure) => ({ ...failure, action: 'delete' as const })),
  ];
  return {
    ...counts,
    success: failed.length === 0,
    failedCount: failed.length,
    failed: failed
      .slice(0, mostFailures)
      .map(({ key, action, error, code }) => ({ key, action, error, code })),
    lackingCount: lacking.length,
    lacking: lacking.slice(0, mostFailures),
  };
}
