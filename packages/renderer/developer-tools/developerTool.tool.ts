import { Wrench } from 'lucide-react';
import type { Tool } from '../window/index.ts';

/** Compares, syncs and addresses what is in buckets. A tab names one of its tools. */
export const developerTool: Tool = {
  id: 'developer-tool',
  on: 'folder',
  label: 'Developer tools',
  icon: Wrench,
  menu: [3, 2],
  dialog: async () => (await import('./DeveloperToolsDialog.tsx')).DeveloperToolsDialog,
};
