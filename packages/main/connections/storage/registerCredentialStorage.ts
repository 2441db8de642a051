import {
  credentialStorageRequests,
  type SavedAccount,
} from '@corvane/bridge/connections/savedCredentials.ts';
import type { Shell } from '@corvane/shell';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { migrateLegacyStores } from './migrateLegacyStores.ts';
import type { SavedConnections } from './savedConnections.ts';

/**
 * Takes over what earlier versions saved, then answers the window's requests for what is saved. Registering anew does
 * no harm. Secrets come in with these requests and never go out.
 */
export function registerCredentialStorageIPCHandlers(
  shell: Pick<Shell, 'requests' | 'secureStorage' | 'userDataFolder'>,
  saved: SavedConnections,
  env: NodeJS.ProcessEnv = process.env,
): void {
  migrateLegacyStores(shell, saved, env);

  for (const { channel } of Object.values(credentialStorageRequests)) shell.requests.remove(channel);
  registerHandlers(
    shell.requests,
    credentialStorageRequests,
  )({
    secureStoreStatus: () => ({ success: true, ...shell.secureStorage.status() }),

    secureStoreSaveCredentials: (credentials) =>
      answer('Failed to save credentials', () => {
        if (!credentials?.accessKeyId || !credentials.region) {
          throw new Error('Invalid credentials object: accessKeyId and region are required');
        }
        return { storage: saved.saveStoredCredentials(credentials) };
      }),
    secureStoreGetCredentials: () =>
      answer('Failed to read credentials', () => ({
        credentials: saved.describeCredentials(),
      })),
    secureStoreClearCredentials: () =>
      answer('Failed to clear credentials', () => {
        saved.clearStoredCredentials();
        return {};
      }),

    secureStoreSaveAccounts: (accounts) =>
      answer('Failed to save accounts', () => {
        if (!isAccountList(accounts)) throw new Error('Invalid saved accounts list');
        if (accounts.length > MAX_ACCOUNTS)
          throw new Error(`No more than ${MAX_ACCOUNTS} accounts can be saved. Remove one first.`);
        return { storage: saved.saveStoredAccounts(accounts) };
      }),
    secureStoreGetAccounts: () =>
      answer('Failed to read accounts', () => ({ accounts: saved.describeAccounts() })),
    secureStoreClearAccounts: () =>
      answer('Failed to clear accounts', () => {
        saved.clearStoredAccounts();
        return {};
      }),
  });
}

/** So many accounts are kept at most, as their secrets are read and written together. */
const MAX_ACCOUNTS = 250;

function isAccountList(accounts: readonly SavedAccount[]): boolean {
  return Array.isArray(accounts) && accounts.every((one) => typeof one?.id === 'string');
}
