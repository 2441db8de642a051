import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';

/** Whether an object must first be restored before its content can be read. */
export function isObjectArchived({
  Restore = '',
  StorageClass,
  ArchiveStatus,
}: Pick<HeadObjectCommandOutput, 'Restore' | 'StorageClass' | 'ArchiveStatus'>): boolean {
  if (Restore.includes('ongoing-request="true"')) return true;
  if (StorageClass === 'INTELLIGENT_TIERING') return ArchiveStatus !== undefined;
  const isRestored = Restore.includes('ongoing-request="false"') && Restore.includes('expiry-date');
  return (StorageClass === 'GLACIER' || StorageClass === 'DEEP_ARCHIVE') && !isRestored;
}
