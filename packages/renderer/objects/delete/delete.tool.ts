import { Trash2 } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

const common = {
  label: 'Delete',
  icon: Trash2,
  changes: true,
  dialog: async () => (await import('./DeleteConfirmationDialog.tsx')).DeleteConfirmationDialog,
} satisfies Partial<Tool>;

/** Deletes an object, or a folder with everything in it. */
export const deleteObject: Tool = { id: 'object-delete', on: 'object', ...common };

/** Deletes the selected files and folders. */
export const deleteSelection: Tool = { id: 'selection-delete', on: 'selection', ...common };
