/*
 * Registers the time travel dialog as a folder tool, and loads its code on first use.
 */
import { History } from 'lucide-react';
import { useVersionHistory } from '../../bucket-settings/index.ts';
import type { Tool } from '../../window/index.ts';

/** Shows the folder as it was, and brings it back. */
export const timeTravel: Tool = {
  id: 'time-travel',
  on: 'folder',
  label: 'Time Travel',
  icon: History,
  menu: [1, 6],
  useOffer({ bucketName }) {
    const state = useVersionHistory(bucketName);
    // Each state of the version history maps to a hint; with a history there is nothing to add,
    // hence undefined.
    return { hint: { history: undefined, off: 'Off', error: 'Unknown', loading: 'Checking' }[state] };
  },
  dialog: async () => (await import('./TimeTravelDialog.tsx')).GatedTimeTravelDialog,
};
