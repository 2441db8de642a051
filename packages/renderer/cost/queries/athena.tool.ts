import { Database } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Asks what many objects hold, in SQL. */
export const athena: Tool = {
  id: 'athena',
  on: 'folder',
  label: 'Athena query',
  icon: Database,
  menu: [3, 5],
  dialog: async () => (await import('./AthenaWorkbenchDialog.tsx')).AthenaWorkbenchDialog,
};
