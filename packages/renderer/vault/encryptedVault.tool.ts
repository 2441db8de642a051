import { LockKeyhole } from 'lucide-react';
import type { Tool } from '../window/index.ts';

/** Keep files in the shown folder that only a password opens. */
export const encryptedVault: Tool = {
  id: 'encrypted-vault',
  on: 'folder',
  label: 'Encrypted vault',
  icon: LockKeyhole,
  menu: [1, 10],
  dialog: async () => (await import('./EncryptedVaultDialog.tsx')).EncryptedVaultDialog,
};
