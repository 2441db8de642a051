import { Info } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Shows what is known of the bucket. */
export const bucketProperties: Tool = {
  id: 'bucket-properties',
  on: 'bucket',
  label: 'sidebar.row.properties',
  icon: Info,
  menu: [1, 1],
  dialog: async () => (await import('./BucketPropertiesSheet.tsx')).BucketPropertiesSheet,
};
