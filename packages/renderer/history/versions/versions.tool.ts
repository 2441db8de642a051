import { GitCompare, History } from 'lucide-react';
import { useVersionHistory } from '../../bucket-settings/index.ts';
import type { Tool } from '../../window/index.ts';

/** Shows what an object was before, and brings it back. */
export const objectVersions: Tool = {
  id: 'object-versions',
  on: 'object',
  label: 'View versions',
  icon: History,
  menu: [1, 10],
  useOffer({ bucketName }) {
    const state = useVersionHistory(bucketName);
    // Who may not ask for the status may still list the versions.
    return state === 'history' || state === 'error' ? {} : undefined;
  },
  dialog: async () => (await import('./ObjectVersionsDialog.tsx')).GatedObjectVersionsDialog,
};

/** Shows an object's versions with the two newest picked for a comparison. */
export const compareObjectVersions: Tool = {
  id: 'object-compare-versions',
  on: 'object',
  label: 'Compare versions',
  icon: GitCompare,
  dialog: async () => (await import('./ObjectVersionsDialog.tsx')).CompareVersionsDialog,
};
