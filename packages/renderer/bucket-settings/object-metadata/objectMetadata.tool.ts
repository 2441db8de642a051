import { FileCog } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Changes the headers that an object is served with, and its own metadata. */
export const objectMetadata: Tool = {
  id: 'object-metadata',
  on: 'object',
  label: 'Edit metadata',
  icon: FileCog,
  menu: [1, 9],
  inspector: 5,
  dialog: async () => (await import('./ObjectMetadataDialog.tsx')).ObjectMetadataDialog,
};
