import { restorableClasses } from '@corvane/bridge/bucket-settings/archive.ts';
import { ArchiveRestore, Snowflake } from 'lucide-react';
import type { ObjectListItem, Tool } from '../../window/index.ts';

const selects = {
  noun: 'archived files',
  takes: ({ isFolder, storageClass = '' }: ObjectListItem) =>
    !isFolder && restorableClasses.includes(storageClass),
};
const dialog = async () => (await import('./GlacierRestoreDialog.tsx')).GlacierRestoreDialog;

/** Asks S3 to make archived objects readable: one, the selected ones, or one that is picked from the shown folder. */
export const restoreTools: readonly Tool[] = [
  {
    id: 'object-restore',
    on: 'object',
    label: 'Restore from Glacier',
    icon: ArchiveRestore,
    menu: [1, 11],
    refusal({ items: [item] }) {
      // Of an object that is not listed, only S3 knows.
      if (item!.lastModified === undefined || selects.takes(item!)) return undefined;
      return {
        title: 'Not archived',
        message: 'Only Glacier, Deep Archive and Intelligent-Tiering objects can be restored.',
      };
    },
    dialog,
  },
  {
    id: 'selection-restore',
    on: 'selection',
    label: 'Restore',
    icon: ArchiveRestore,
    menu: [1, 4],
    selects,
    dialog,
  },
  {
    id: 'glacier-restore',
    on: 'folder',
    label: 'Glacier Restore',
    icon: Snowflake,
    menu: [1, 4],
    selects,
    dialog: async () => (await import('./GlacierRestorePicker.tsx')).GlacierRestorePicker,
  },
];
