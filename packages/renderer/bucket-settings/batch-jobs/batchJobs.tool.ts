import { ListChecks } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Another way to a tab of the advanced features. */
export const batchJobs: Tool = {
  id: 'batch',
  on: 'folder',
  label: 'Batch Operations',
  icon: ListChecks,
  dialog: async () => (await import('./BatchOperationsDialog.tsx')).BatchOperationsDialog,
};
