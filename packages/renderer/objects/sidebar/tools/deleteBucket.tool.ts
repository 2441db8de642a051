import { Trash2 } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** Deletes the bucket. Its dialog is still to be built. */
export const deleteBucket: Tool = {
  id: 'delete-bucket',
  on: 'bucket',
  label: 'sidebar.row.delete',
  icon: Trash2,
  menu: [4, 1],
  isDestructive: true,
};
