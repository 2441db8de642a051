import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';

/** How a session stands, in a word or two. */
export function editSessionStatusLabel(session: EditSession): string {
  const { status, size, downloadedBytes, pendingChange, conflict, uploadCount, waiting } = session;
  if (waiting) return 'Waiting';
  switch (status) {
    case 'downloading': {
      if (size === 0 || downloadedBytes === undefined) return 'Downloading';
      return `Downloading ${Math.min(100, Math.floor((downloadedBytes / size) * 100))}%`;
    }
    case 'uploading':
      return 'Uploading';
    case 'conflict':
      return 'Conflict';
    case 'error':
      return 'Needs attention';
    case 'paused':
      return pendingChange || conflict ? 'Paused · save pending' : 'Paused';
    case 'watching':
      if (pendingChange) return 'Save pending';
      return uploadCount > 0 ? `Saved ×${uploadCount}` : 'Watching';
  }
}

/** The look of the badge that says so. */
export const editSessionStatusVariant = {
  downloading: 'info',
  uploading: 'info',
  watching: 'outline',
  conflict: 'warning',
  error: 'warning',
  paused: 'warning',
} as const satisfies Record<EditSession['status'], string>;

/** What has become of the object meanwhile; empty without a conflict. */
export function editConflictMessage({ fileName, conflict }: EditSession): string {
  if (!conflict) return '';
  const { remoteEtag, remoteLastModified } = conflict;
  if (remoteEtag === null) return `${fileName} was deleted on S3 after you opened it.`;
  const time = remoteLastModified ? ` (modified ${formatDateTime(remoteLastModified)})` : '';
  return `${fileName} changed on S3 after you opened it${time}. Your local save was not uploaded.`;
}

/** Whether a stop could lose something. */
export function editSessionHasUnsavedWork({ pendingChange, status, conflict }: EditSession): boolean {
  return pendingChange || status === 'uploading' || status === 'conflict' || conflict !== undefined;
}

/** Whether a save waits until the user resumes the session. */
export function isPausedWithChanges({ status, pendingChange, conflict }: EditSession): boolean {
  return status === 'paused' && (pendingChange || conflict !== undefined);
}
