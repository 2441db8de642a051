import { ScrollText } from 'lucide-react';
import type { Tool } from '../window/index.ts';

/** Shows what AWS itself has on record about a bucket. */
export const awsAudit: Tool = {
  id: 'aws-audit',
  on: 'folder',
  label: 'AWS audit evidence',
  icon: ScrollText,
  menu: [1, 9],
  dialog: async () => (await import('./AwsAuditEvidenceDialog.tsx')).AwsAuditEvidenceDialog,
};
