import type { UploadSelection } from '@corvane/bridge/transfers/uploads.ts';

const kinds = {
  files: { select: 'files', title: 'Select Files to Upload' },
  folders: { select: 'folders', title: 'Select Folders to Upload' },
} as const;

/**
 * How the system's chooser opens for an upload. Files and folders are chosen apart, as on Windows and Linux a chooser
 * for both would only take folders.
 */
export function uploadDialogOptions(selection: UploadSelection = 'files') {
  if (!Object.hasOwn(kinds, selection)) throw new Error('Invalid upload selection type');
  return { ...kinds[selection], buttonLabel: 'Select for Upload', showHidden: true };
}
