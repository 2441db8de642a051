/*
 * Describes the rename or move of a folder as a tool: `refusal` turns down paths it cannot handle,
 * and the dialog's code is loaded on demand.
 */
import { FolderPen } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Gives a folder another name, or another place in its bucket. */
export const folderMove: Tool = {
  id: 'prefix-move',
  on: 'folder',
  label: 'Rename or move folder',
  icon: FolderPen,
  rowButton: { hint: 'Rename or move folder', label: (name) => `Rename or move folder ${name}` },
  refusal({ currentPath }) {
    if (!currentPath)
      return {
        title: 'Open a folder first',
        message: 'Open the folder you want to rename or move, then run this command again.',
      };
    // The dialog trims slashes, so "/a/" would be taken for "a", which is another folder.
    if (currentPath.startsWith('/'))
      return {
        title: "Can't move this folder",
        message: 'Its path begins with "/". Folders with such a path cannot be renamed or moved.',
      };
    return undefined;
  },
  dialog: async () => (await import('./PrefixMoveDialog.tsx')).PrefixMoveDialog,
};
