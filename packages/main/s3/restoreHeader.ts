import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';
import { archiveClasses, type RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';

/** What the header `x-amz-restore` can tell of an object. */
type KnownRestore = Exclude<RestoreState, { state: 'not-glacier' }>;

/** Reads the header `x-amz-restore`; nothing when it is missing or tells nothing. */
export function parseRestoreHeader(header: string | undefined): KnownRestore | undefined {
  const ongoing = /ongoing-request="(true|false)"/i.exec(header ?? '')?.[1]?.toLowerCase();
  if (!ongoing) return undefined;
  if (ongoing === 'true') return { state: 'in-progress' };
  const expiresAt = /expiry-date="([^"]+)"/i.exec(header ?? '')?.[1];
  return expiresAt ? { state: 'restored', expiresAt } : { state: 'not-restored' };
}

/** Whether an object must first be restored before its content can be read. */
export function isObjectArchived({
  Restore,
  StorageClass,
  ArchiveStatus,
}: Pick<HeadObjectCommandOutput, 'Restore' | 'StorageClass' | 'ArchiveStatus'>): boolean {
  const restore = parseRestoreHeader(Restore)?.state;
  if (restore === 'in-progress') return true;
  if (StorageClass === 'INTELLIGENT_TIERING') return Boolean(ArchiveStatus);
  return archiveClasses.includes(StorageClass ?? '') && restore !== 'restored';
}
