import { Link } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Makes a link to an object for someone without an account. */
export const shareObject: Tool = {
  id: 'object-presigned-url',
  on: 'object',
  label: 'Share link',
  icon: Link,
  inspector: 1,
  dialog: async () => (await import('./PresignedUrlDialog.tsx')).GatedPresignedUrlDialog,
};
