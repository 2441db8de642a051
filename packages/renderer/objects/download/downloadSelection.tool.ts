import { FileArchive } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Saves the selected files and folders on this computer, as one ZIP archive or as they are. */
export const downloadSelection: Tool = {
  id: 'selection-download',
  on: 'selection',
  label: 'Download ZIP',
  icon: FileArchive,
  menu: [1, 1],
  dialog: async () => (await import('./ZipDownloadDialog.tsx')).ZipDownloadDialog,
};
