import { Inbox } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Lets people without an account upload into the shown folder. */
export const dropZones: Tool = {
  id: 'drop-zones',
  on: 'folder',
  label: 'Drop Zones',
  icon: Inbox,
  menu: [1, 7],
  dialog: async () => (await import('./DropZonesDialog.tsx')).DropZonesDialog,
};
