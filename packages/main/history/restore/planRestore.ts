/*
 * Works out what would bring a scope back to an earlier moment, without writing anything.
 * Versioning is checked first, so an unsuitable bucket costs no scan. The scan of versions and the
 * reading of the removal rules then run side by side, and both feed the comparison that yields the
 * keys to copy, to delete or to leave.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import type { HistoryScan, HistoryScope } from '@corvane/bridge/history/timeTravel.ts';
import { requireVersioning } from '../snapshot/requireVersioning.ts';
import { buildSnapshot } from '../snapshot/versionSnapshot.ts';
import { diffSnapshotToCurrent, type RestoreDiff } from './restoreDiff.ts';
import { daysUntilOblivion, readVersionRemovals } from './versionRemovals.ts';

/** A plan with all its keys. */
export interface FullPlan
  extends RestoreDiff,
    HistoryScan,
    Pick<RestorePlan, 'versioningStatus' | 'mfaDelete' | 'rulesUnknown' | 'forgottenAfterDays'> {
  bucketName: string;
}

/** Reads what there is to do to bring a scope back to a moment, in milliseconds since 1970. */
export async function planRestore(
  client: () => S3Client,
  scope: HistoryScope,
  time: number,
): Promise<FullPlan> {
  const { bucketName } = scope;
  const { status: versioningStatus, mfaDelete } = await requireVersioning(client(), bucketName);
  // Neither reading needs the other. If one of them rejects, so does the plan; rules that may not
  // be read come back as `rulesUnknown` instead.
  const [snapshot, { removals, rulesUnknown }] = await Promise.all([
    buildSnapshot(client, scope, time),
    readVersionRemovals(client, bucketName),
  ]);
  // Both go into the plan, so that a scan that ended early can be shown but is refused on
  // execution.
  const { totalScanned, truncated } = snapshot;
  // The age of the moment is passed on in milliseconds: for two days ago, `Date.now() - time` is
  // 172,800,000.
  return {
    ...(await diffSnapshotToCurrent(snapshot, removals)),
    bucketName,
    versioningStatus,
    mfaDelete,
    rulesUnknown,
    forgottenAfterDays: daysUntilOblivion(removals, scope.prefix || '', Date.now() - time),
    totalScanned,
    truncated,
  };
}
