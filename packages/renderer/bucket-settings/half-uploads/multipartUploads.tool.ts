import { Split } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Uploads to the bucket that have not come to their end, and what their parts cost. */
export const multipartUploads: Tool = {
  id: 'multipart-uploads',
  on: 'bucket',
  label: 'sidebar.row.multipartUploads',
  icon: Split,
  menu: [2, 4],
  dialog: async () => (await import('./MultipartUploadsDialog.tsx')).MultipartUploadsDialog,
};
