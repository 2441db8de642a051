/*
 * Opens the chooser over the main window, then looks up each chosen path on disk to add up sizes
 * and count files. Folders are noted but not walked, so what they contain is in neither total.
 */
import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { ChosenPaths, UploadSelection } from '@corvane/bridge/transfers/uploads.ts';
import { uploadDialogOptions } from './uploadDialogOptions.ts';
import type { UploadServices } from './uploadServices.ts';

export interface UploadDialogServices extends Pick<UploadServices, 'getMainWindow'> {
  shell: Pick<UploadServices['shell'], 'dialogs'>;
}

/** Lets the user choose what to upload, and tells how much it is. */
export async function showUploadDialog(
  { shell, getMainWindow }: UploadDialogServices,
  selection?: UploadSelection,
): Promise<ChosenPaths> {
  const options = uploadDialogOptions(selection);
  const parent = getMainWindow();
  // Without a main window no chooser opens, and the answer is the same as when the user cancels.
  const chosen = parent && (await shell.dialogs.showOpenDialog({ parent, ...options }));
  if (!chosen || chosen.canceled) return { canceled: true, filePaths: [], fileNames: [] };
  // A failed look becomes undefined instead of rejecting everything; a single one leaves out both
  // totals below, which would otherwise be too low.
  const found = await Promise.all(chosen.paths.map((path) => stat(path).catch(() => undefined)));
  const files = found.filter((each) => each?.isFile());
  return {
    canceled: false,
    filePaths: chosen.paths,
    fileNames: chosen.paths.map((path) => basename(path)),
    containsDirectory: found.some((each) => each?.isDirectory()),
    ...(!found.includes(undefined) && {
      selectedBytes: files.reduce((bytes, file) => bytes + (file?.size ?? 0), 0),
      selectedFileCount: files.length,
    }),
  };
}
