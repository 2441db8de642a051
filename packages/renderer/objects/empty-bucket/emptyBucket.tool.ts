/*
 * Offers emptying in a bucket's menu; having no refusal, it can reopen the dialog during a run.
 */
import { Eraser } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Deletes everything in the bucket. */
export const emptyBucket: Tool = {
  id: 'empty-bucket',
  on: 'bucket',
  label: 'sidebar.row.empty',
  icon: Eraser,
  menu: [3, 1],
  isDestructive: true,
  dialog: async () => (await import('./EmptyBucketDialog.tsx')).EmptyBucketDialog,
};
