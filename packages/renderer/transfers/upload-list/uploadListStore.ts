import { createStore } from 'zustand';
import { UploadRows } from './uploadRows.ts';

/** The uploads of this window, for as long as it lives. */
export const uploadRows = new UploadRows();

/** Whether the upload list shows, and whether the user has closed it, so that it does not open by itself for new rows. */
export const uploadListStore = createStore<{ isOpen: boolean; isDismissed: boolean }>()(() => ({
  isOpen: false,
  isDismissed: false,
}));

/** Shows the upload list. */
export function openUploadList(): void {
  uploadListStore.setState({ isOpen: true });
}

/** Takes what has ended out of the upload list, which closes when nothing is left in it. */
export function clearFinishedUploads(): void {
  uploadRows.clearFinished();
  if (uploadRows.isEmpty) uploadListStore.setState({ isOpen: false });
}
