import { FileLock } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Changes the metadata, the legal hold or the retention of the selected files. */
export const selectionGovernance: Tool = {
  id: 'selection-governance',
  on: 'selection',
  label: 'Metadata & lock',
  icon: FileLock,
  menu: [1, 3],
  selects: { noun: 'files', takes: ({ isFolder }) => !isFolder },
  dialog: async () => (await import('./BulkGovernanceDialog.tsx')).BulkGovernanceDialog,
};
