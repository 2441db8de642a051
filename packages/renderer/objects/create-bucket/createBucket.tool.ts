import { Plus } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Makes a bucket. It stands in no bucket's menu: the sidebar's own buttons and the command palette open it. */
export const createBucket: Tool = {
  id: 'create-bucket',
  on: 'bucket',
  label: 'sidebar.createBucket',
  icon: Plus,
  dialog: async () => (await import('./CreateBucketModal.tsx')).CreateBucketModal,
};
