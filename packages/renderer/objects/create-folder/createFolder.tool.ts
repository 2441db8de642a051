import { FolderPlus } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Makes a folder within the shown one. */
export const createFolder: Tool = {
  id: 'create-folder',
  on: 'folder',
  label: 'New folder',
  icon: FolderPlus,
  changes: true,
  dialog: async () => (await import('./CreateFolderDialog.tsx')).CreateFolderDialog,
};
