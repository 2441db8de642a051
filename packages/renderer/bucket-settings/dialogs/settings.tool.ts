import { Settings, SlidersHorizontal } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** How a bucket keeps, moves, deletes and reports what is in it. */
export const bucketSettings: Tool = {
  id: 'bucket-settings',
  on: 'folder',
  label: 'Settings',
  icon: Settings,
  menu: [1, 5],
  dialog: async () => (await import('./BucketSettingsDialog.tsx')).BucketSettingsDialog,
};

/** What fewer users need of a bucket's settings. */
export const advancedFeatures: Tool = {
  id: 'advanced-features',
  on: 'folder',
  label: 'Advanced features',
  icon: SlidersHorizontal,
  menu: [3, 1],
  dialog: async () => (await import('./AdvancedFeaturesDialog.tsx')).AdvancedFeaturesDialog,
};
