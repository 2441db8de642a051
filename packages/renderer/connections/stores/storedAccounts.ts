import { withoutSecret } from '@corvane/bridge/connections/secret.ts';
import type { PersistStorage, StorageValue } from 'zustand/middleware';
import type { SavedAccount, SavedAccountInput } from './savedAccount.ts';

/** What is kept of the saved accounts: the list in the main process, the active one's id in web storage. */
export interface StoredAccounts {
  accounts: SavedAccount[];
  activeAccountId: string | null;
}

const activeEntry = 'saved-aws-accounts:activeAccountId';
/** Where earlier versions kept the list, in web storage and with its secrets. */
const legacyEntry = 'saved-aws-accounts';

/** Whether the main process has said what it keeps. A list that was never read must not be replaced. */
let isRead = false;

/** The saved accounts of the main process, as a storage for the window's store. */
export const accountStorage: PersistStorage<StoredAccounts> = {
  async getItem() {
    const stored = (await readAccounts()) ?? (await takeOverLegacyAccounts());
    if (!stored) return null;
    const { accounts, activeAccountId } = stored.state;
    const active = accounts.find(({ id }) => id === activeAccountId);
    return { ...stored, state: { accounts, activeAccountId: active?.id ?? null } };
  },
  async setItem(_, { state: { accounts, activeAccountId } }) {
    try {
      if (activeAccountId) localStorage.setItem(activeEntry, activeAccountId);
      else localStorage.removeItem(activeEntry);
    } catch {
      // Then no account is active at the next start.
    }
    await saveAccounts(accounts).catch((error) =>
      console.error('[savedAccountsStore] Failed to save to secure storage:', error),
    );
  },
  removeItem: () => {},
};

/**
 * Hands the whole list to the main process, which keeps the secrets of accounts that come without theirs. Fails
 * when it refuses the list.
 */
export async function saveAccounts(accounts: (SavedAccount & SavedAccountInput)[]): Promise<void> {
  const reply = isRead ? await api.secureStoreSaveAccounts(accounts) : undefined;
  if (!reply?.success)
    throw new Error(reply?.error || 'Encrypted saved-account storage rejected the update.');
}

async function readAccounts(): Promise<StorageValue<StoredAccounts> | null> {
  try {
    const reply = await api.secureStoreGetAccounts();
    isRead = reply.success;
    if (!reply.success || reply.accounts.length === 0) return null;
    const activeAccountId = localStorage.getItem(activeEntry);
    return { state: { accounts: reply.accounts as SavedAccount[], activeAccountId }, version: 2 };
  } catch (error) {
    console.error('[savedAccountsStore] Failed to read from secure storage:', error);
    return null;
  }
}

/** The entry is removed once its secrets are in safe hands; until then it stays for a later start. */
async function takeOverLegacyAccounts(): Promise<StorageValue<StoredAccounts> | null> {
  try {
    const entry = localStorage.getItem(legacyEntry);
    if (!entry) return null;
    const { state, version } = JSON.parse(entry) as StorageValue<Partial<StoredAccounts>>;
    const { accounts = [], activeAccountId = null } = state;
    const isSafe =
      accounts.length === 0 ||
      (await saveAccounts(accounts).then(
        () => true,
        () => false,
      ));
    if (isSafe) localStorage.removeItem(legacyEntry);
    else console.warn('[savedAccountsStore] Migration save failed, keeping localStorage');
    return { state: { accounts: accounts.map(withoutSecret), activeAccountId }, version: version ?? 0 };
  } catch (error) {
    console.error('[savedAccountsStore] Migration from localStorage failed:', error);
    return null;
  }
}
