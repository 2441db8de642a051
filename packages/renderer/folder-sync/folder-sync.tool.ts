import { FolderSync } from 'lucide-react';
import { sendWindowEvent, type Tool } from '../window/index.ts';

/** Keep a copy of a folder of this computer in the shown one. */
export const folderSyncTool: Tool = {
  id: 'folder-sync',
  on: 'folder',
  label: 'Folder sync',
  icon: FolderSync,
  menu: [2, 2],
  useAction:
    () =>
    ({ bucketName, currentPath }) =>
      sendWindowEvent('mirelo:open-folder-sync', { bucket: bucketName, prefix: currentPath }),
};
