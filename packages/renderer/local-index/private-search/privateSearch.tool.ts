import { FileSearch } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Finds words in the text files of a bucket. */
export const privateSearch: Tool = {
  id: 'private-search',
  on: 'folder',
  label: 'Private content search',
  icon: FileSearch,
  menu: [1, 11],
  dialog: async () => (await import('./PrivateSearchDialog.tsx')).PrivateSearchDialog,
};
