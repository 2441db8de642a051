import { GitCompare } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Keep the shown folder and another place alike. */
export const syncTool: Tool = {
  id: 'cross-profile-sync',
  on: 'folder',
  label: 'Compare & sync this prefix',
  icon: GitCompare,
  menu: [2, 4],
  dialog: async () => (await import('./SyncToolDialog.tsx')).SyncToolDialog,
};
