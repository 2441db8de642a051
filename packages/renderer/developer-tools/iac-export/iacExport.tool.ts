import { Blocks } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Writes down how a bucket is set up, for those who deploy from code. */
export const iacExport: Tool = {
  id: 'iac-export',
  on: 'folder',
  label: 'Export infrastructure',
  icon: Blocks,
  menu: [3, 4],
  dialog: async () => (await import('./IacExportDialog.tsx')).IacExportDialog,
};
