import { Layers } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** What the bucket holds in which storage class, and how to move it to another. */
export const storageClass: Tool = {
  id: 'storage-class',
  on: 'bucket',
  label: 'sidebar.row.storageClass',
  icon: Layers,
  menu: [2, 3],
  dialog: async () => (await import('./StorageClassDialog.tsx')).GatedStorageClassDialog,
};
