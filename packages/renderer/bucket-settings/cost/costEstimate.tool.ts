import { Calculator } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** What the bucket costs in a month. */
export const costEstimate: Tool = {
  id: 'cost-estimate',
  on: 'bucket',
  label: 'sidebar.row.costEstimate',
  icon: Calculator,
  menu: [1, 2],
  dialog: async () => (await import('./BucketCostDialog.tsx')).BucketCostDialog,
};
