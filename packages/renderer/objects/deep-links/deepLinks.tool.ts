import { Link2 } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Makes a link with which others open this folder in their own Corvane. */
export const deepLinks: Tool = {
  id: 'deep-links',
  on: 'folder',
  label: 'Deep Links',
  icon: Link2,
  menu: [1, 3],
  dialog: async () => (await import('./DeepLinksDialog.tsx')).DeepLinksDialog,
};
