import { HardDrive } from 'lucide-react';
import type { Tool } from '../window/index.ts';

/** Mounts the shown folder as one of this computer. */
export const virtualDrive: Tool = {
  id: 'virtual-drive',
  on: 'folder',
  label: 'Virtual drive',
  icon: HardDrive,
  menu: [1, 12],
  dialog: async () => (await import('./VirtualDriveDialog.tsx')).VirtualDriveDialog,
};
