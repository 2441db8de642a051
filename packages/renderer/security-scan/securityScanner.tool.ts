import { ScanSearch } from 'lucide-react';
import type { Tool } from '../window/index.ts';

/** Finds what a bucket shows to strangers, and secrets that were left in it. */
export const securityScanner: Tool = {
  id: 'security-scanner',
  on: 'folder',
  label: 'Security scan',
  icon: ScanSearch,
  menu: [1, 8],
  dialog: async () => (await import('./SecurityScannerDialog.tsx')).SecurityScannerDialog,
};
