/*
 * Registers the access control dialog as a bucket tool that asks about unsaved changes first and
 * loads its code on demand.
 */
import { ShieldCheck } from 'lucide-react';
import { confirmDiscardInspectorChanges, type Tool } from '../../window/index.ts';

/** Who may reach the bucket. */
export const accessControl: Tool = {
  id: 'access-control',
  on: 'bucket',
  label: 'sidebar.row.accessControl',
  icon: ShieldCheck,
  menu: [2, 2],
  asksFirst: confirmDiscardInspectorChanges,
  dialog: async () => (await import('./AccessControlDialog.tsx')).AccessControlDialog,
};
