import { Tags } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** Changes the tags of all selected files at once. */
export const bulkTags: Tool = {
  id: 'selection-tag',
  on: 'selection',
  label: 'Tag',
  icon: Tags,
  menu: [1, 2],
  selects: { noun: 'files', takes: ({ isFolder }) => !isFolder },
  dialog: async () => (await import('./BulkTagDialog.tsx')).GatedBulkTagDialog,
};
