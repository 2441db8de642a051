import { Tags } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Shows and changes the tags of an object. */
export const objectTags: Tool = {
  id: 'object-tags',
  on: 'object',
  label: 'Edit tags',
  icon: Tags,
  menu: [1, 6],
  inspector: 4,
  dialog: async () => (await import('./ObjectTagsDialog.tsx')).GatedObjectTagsDialog,
};
