import type { VersionNotices } from '../../bucket-settings/index.ts';

/** What the user hears when a version could not be restored; nothing when he has declined it. */
export const restoreRefused = { title: 'Restore failed', permission: 's3:PutObject', tellsDeclined: false };

/** What the user hears where the versions of a single object are shown, whose name stands there already. */
export const versionNotices: VersionNotices = {
  restored: () => ({
    title: 'Version restored',
    message: 'A new latest version was created from the selected one.',
  }),
  deleted: () => ({ title: 'Version deleted', message: 'Version permanently deleted from S3.' }),
  markerRemoved: (_, isObjectBack) => ({
    title: 'Delete marker removed',
    message: isObjectBack
      ? 'Object is restored to the previous version.'
      : 'The object itself has not changed.',
  }),
  restoreRefused,
  deletionRefused: { title: 'Delete failed' },
};
