/*
 * Declares the tools that open the transfer dialogs, for a folder, an object or a selection. Three
 * share one dialog, which tells them apart by the items it is given; the migration has its own.
 */
import { Send, Truck } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/**
 * Imported on demand, so the dialog's code is not loaded until a tool needs it.
 */
const dialog = async () => (await import('./TransferToolDialog.tsx')).TransferToolDialog;

/** Copy or move to another bucket, also to one of another saved profile. */
export const transferTools: readonly Tool[] = [
  {
    id: 'cross-profile-transfer',
    on: 'folder',
    label: 'Transfer this prefix',
    icon: Send,
    menu: [2, 3],
    dialog,
  },
  {
    id: 'migrate-bucket',
    on: 'folder',
    label: 'Migrate bucket to profile',
    icon: Truck,
    menu: [2, 5],
    // The same module as above, so it is loaded once whichever tool comes first.
    dialog: async () => (await import('./TransferToolDialog.tsx')).MigrationToolDialog,
  },
  {
    id: 'object-transfer',
    on: 'object',
    label: 'Transfer to bucket or profile',
    icon: Send,
    menu: [1, 7],
    rowButton: {
      hint: 'Transfer to another bucket or profile',
      label: (name) => `Transfer ${name} to another bucket or profile`,
    },
    dialog,
  },
  {
    id: 'selection-transfer',
    on: 'selection',
    label: 'Transfer',
    icon: Send,
    menu: [1, 5],
    selects: { noun: 'files', takes: ({ isFolder }) => !isFolder },
    dialog,
  },
];
