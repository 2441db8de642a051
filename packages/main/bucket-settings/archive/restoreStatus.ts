/*
 * Makes one state of three HeadObject fields: the storage class rules out what can't be restored,
 * the Restore header tells how far a restore is, and ArchiveStatus matters for INTELLIGENT_TIERING
 * alone.
 */
import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';
import { type RestoreState, restorableClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import { parseRestoreHeader } from '../../s3/restoreHeader.ts';

/** How an object stands with the archive. */
export function restoreStatusOf({
  StorageClass = 'STANDARD',
  ArchiveStatus,
  Restore,
}: Pick<HeadObjectCommandOutput, 'StorageClass' | 'ArchiveStatus' | 'Restore'>): RestoreState {
  // This comes before the header is read, so a class outside the list is "not-glacier" even with a
  // Restore header.
  if (!restorableClasses.includes(StorageClass)) {
    const why =
      StorageClass === 'GLACIER_IR'
        ? 'Glacier Instant Retrieval is accessed directly; no Restore call is needed.'
        : 'restore only applies to GLACIER, DEEP_ARCHIVE, or INTELLIGENT_TIERING (in archive sub-tiers).';
    return { state: 'not-glacier', reason: `Object is in storage class "${StorageClass}" — ${why}` };
  }
  // GLACIER without a header of use is "not-restored", which means that it still lies in the
  // archive.
  const restore = parseRestoreHeader(Restore) ?? { state: 'not-restored' };
  // One that has come back for good may still have the header of its restore.
  if (StorageClass === 'INTELLIGENT_TIERING' && !ArchiveStatus && restore.state === 'not-restored') {
    const reason = 'This Intelligent-Tiering object is in an active access tier; restore is not required.';
    return { state: 'not-glacier', reason };
  }
  return restore;
}
