/*
 * Offers renaming as a tool for objects, refuses it for archived ones, and loads the dialog only
 * on demand.
 */
import { PencilLine } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

const neverRenamed = ['GLACIER', 'DEEP_ARCHIVE', 'GLACIER_IR', 'DEEP_ARCHIVE_ACCESS'];

/** Gives an object another name within its folder. */
export const renameObject: Tool = {
  id: 'object-rename',
  on: 'object',
  label: 'Rename',
  icon: PencilLine,
  menu: [1, 8],
  inspector: 2,
  changes: true,
  // Looks at the first item alone; a missing item or storage class is not refused.
  refusal({ items: [item] }) {
    if (!neverRenamed.includes(item?.storageClass ?? '')) return undefined;
    return {
      title: "Can't rename archived objects",
      message: 'Restore the object from its archive tier first.',
    };
  },
  dialog: async () => (await import('./RenameObjectDialog.tsx')).RenameObjectDialog,
};
