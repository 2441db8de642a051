import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';

/** The side on which the file is no more. To keep that side deletes what may be the file's last copy. */
export function goneFrom({ kind, localMd5 }: SyncConflict): 'remote' | 'local' | undefined {
  if (kind === 'remote-deleted') return 'remote';
  return localMd5 ? undefined : 'local';
}

/** What has happened on the other side, as in "Changed on another computer, Mar 1, 2026, 10:00 AM". */
export function describeConflict(
  conflict: SyncConflict,
  { machineId }: Pick<FolderSyncProfile, 'machineId'>,
): string {
  const { remoteLastModified, remoteDeviceId, detectedAt } = conflict;
  const gone = goneFrom(conflict);
  if (gone === 'remote') return `Deleted from S3, noticed ${formatDateTime(detectedAt)}`;
  const time = remoteLastModified === null ? '' : `, ${formatDateTime(remoteLastModified)}`;
  // A computer goes on with what it has sent itself; so another file has come since, such as an older one from a backup.
  if (remoteDeviceId && remoteDeviceId === machineId && !gone)
    return `This computer had sent another version${time}`;
  const computer = remoteDeviceId === machineId ? 'on this computer' : 'on another computer';
  const place = remoteDeviceId && remoteDeviceId !== 'unknown' ? computer : 'in S3';
  return `${gone === 'local' ? 'Deleted here; changed' : 'Changed'} ${place}${time}`;
}
