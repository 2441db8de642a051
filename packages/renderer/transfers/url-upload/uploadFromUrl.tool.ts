import { Link } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Uploads a file of the web into the shown folder. */
export const uploadFromUrl: Tool = {
  id: 'upload-from-url',
  on: 'folder',
  label: 'Upload from URL',
  icon: Link,
  menu: [2, 1],
  changes: true,
  dialog: async () => (await import('./UrlUploadDialog.tsx')).UrlUploadDialog,
};
