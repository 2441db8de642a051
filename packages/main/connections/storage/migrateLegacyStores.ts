import type { SavedAccount, StoredCredentials } from '@corvane/bridge/connections/savedCredentials.ts';
import type { Shell } from '@corvane/shell';
import { type OldStore, readOldStore, removeOldStore } from './oldStores.ts';
import type { SavedConnections } from './savedConnections.ts';

interface Migration {
  what: string;
  store: OldStore;
  /** The values of the old store: one encrypted by the system, the other plain. */
  fields: [encrypted: string, plain: string];
  isNeeded(): boolean;
  /** Takes over what was read; secrets can be kept only when secure storage is available. */
  save(old: unknown, available: boolean): void;
  noteFailure(): void;
}

/**
 * Takes over what earlier versions saved, unless there is something newer. An old store is removed once it was read;
 * one that cannot be read now stays for a later start. Never fails. The environment holds the keys of encrypted files.
 */
export function migrateLegacyStores(
  shell: Pick<Shell, 'secureStorage' | 'userDataFolder'>,
  saved: SavedConnections,
  env: NodeJS.ProcessEnv,
): void {
  migrate({
    what: 'credential',
    store: 'secure-aws-credentials',
    fields: ['encryptedCredentials', 'fallbackCredentials'],
    isNeeded: () => saved.describeCredentials() === null,
    save(old, available) {
      const credentials = old as StoredCredentials;
      if (available && credentials.secretAccessKey) saved.saveStoredCredentials(credentials);
      else saved.keepCredentialsWithoutSecret(credentials);
    },
    noteFailure: () => saved.keepCredentialsWithoutSecret(),
  });
  migrate({
    what: 'account',
    store: 'secure-aws-accounts',
    fields: ['encryptedAccounts', 'fallbackAccounts'],
    isNeeded: () => saved.listStoredAccounts().length === 0,
    save(old, available) {
      const accounts = Array.isArray(old) ? (old as SavedAccount[]) : [];
      if (accounts.length === 0) return;
      if (available) saved.saveStoredAccounts(accounts);
      else saved.keepAccountsWithoutSecrets(accounts);
    },
    noteFailure: () => saved.keepAccountsWithoutSecrets(),
  });

  function migrate({ what, store, fields: [encryptedField, plainField], ...migration }: Migration): void {
    try {
      if (!migration.isNeeded()) return;
      const { [encryptedField]: encrypted, [plainField]: plain } = readOldStore(shell, store, env);
      if (!encrypted && !plain) return;
      const { available } = shell.secureStorage.status();
      if (encrypted && !available) return;
      const decrypt = () => shell.secureStorage.decrypt(Buffer.from(String(encrypted), 'base64'));
      migration.save(encrypted ? JSON.parse(decrypt()) : plain, available);
      removeOldStore(shell, store);
    } catch (error) {
      console.warn(`[credentialStorage] Legacy ${what} migration requires reauthentication`, error);
      try {
        migration.noteFailure();
      } catch {
        // The new store is damaged, which every request for it says.
      }
    }
  }
}
