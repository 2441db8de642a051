import { Info } from 'lucide-react';
import type { Tool } from '../../../window/index.ts';

/** What is known of the bucket. Its dialog is still to be built. */
export const bucketProperties: Tool = {
  id: 'bucket-properties',
  on: 'bucket',
  label: 'sidebar.row.properties',
  icon: Info,
  menu: [1, 1],
};
