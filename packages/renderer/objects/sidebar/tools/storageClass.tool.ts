import { Layers } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** Moves what is in the bucket to other storage classes. Its dialog is still to be built. */
export const storageClass: Tool = {
  id: 'storage-class',
  on: 'bucket',
  label: 'sidebar.row.storageClass',
  icon: Layers,
  menu: [2, 3],
};
