import { ShieldQuestionMark } from 'lucide-react';
import type { Tool } from '../../window/index.ts';

/** Tells why a folder may not be listed. Only a folder that was refused offers it. */
export const permissionDiagnosis: Tool = {
  id: 'permission-diagnosis',
  on: 'folder',
  label: 'Explain this denial',
  icon: ShieldQuestionMark,
  dialog: async () => (await import('./PermissionDiagnosisDialog.tsx')).PermissionDiagnosisDialog,
};
