import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import { withoutSecret } from '@corvane/bridge/connections/secret.ts';
import { createStore } from 'zustand';
import { persist } from 'zustand/middleware';
import { type SavedAccount, type SavedAccountInput, usesAwsProfile } from './savedAccount.ts';
import { accountStorage, type StoredAccounts, saveAccounts } from './storedAccounts.ts';

interface SavedAccountsState extends StoredAccounts {
  /** Answers the account's id. Keys that are saved already, for the same server, update their account. */
  addAccount(account: SavedAccountInput): string;
  updateAccount(id: string, changes: Partial<SavedAccountInput>): void;
  /** Forgets the account, in the main process too. */
  removeAccount(id: string): void;
  /** Forgets the accounts that get their keys from this profile of the AWS files. Fails when they stay saved. */
  removeAccessKeyProfile(profileName: string): Promise<void>;
  setActiveAccount(id: string | null): void;
  getActiveAccount(): SavedAccount | null;
  resetAccounts(): void;
}

/** The connections that the user keeps, and which of them is signed in. */
export const savedAccountsStore = createStore<SavedAccountsState>()(
  persist(
    (set, get) => {
      /** What remains when these accounts are gone. */
      const without = (isGone: (account: SavedAccount) => boolean): StoredAccounts => {
        const { activeAccountId } = get();
        const accounts = get().accounts.filter((account) => !isGone(account));
        const isActiveKept = accounts.some(({ id }) => id === activeAccountId);
        return { accounts, activeAccountId: isActiveKept ? activeAccountId : null };
      };
      /** Takes a list that may hold new secrets: they go to the main process only. */
      const keep = (accounts: (SavedAccount & SavedAccountInput)[]) => {
        if (accounts.some(({ secretAccessKey }) => secretAccessKey))
          saveAccounts(accounts).catch(() => {
            // The same list without its secrets is saved next, and says in the log why it was refused.
          });
        set({ accounts: accounts.map(withoutSecret) });
      };
      const change = (id: string, changes: Partial<SavedAccountInput>) =>
        keep(get().accounts.map((account) => (account.id === id ? { ...account, ...changes, id } : account)));

      return {
        accounts: [],
        activeAccountId: null,
        addAccount(account) {
          const { accounts } = get();
          // Two servers may each have a key with the same id.
          const same = accounts.find(
            ({ accessKeyId, endpointUrl }) =>
              accessKeyId &&
              accessKeyId === account.accessKeyId &&
              isSameEndpoint(endpointUrl, account.endpointUrl),
          );
          if (same) {
            change(same.id, account);
            return same.id;
          }
          const id = `acct_${crypto.randomUUID()}`;
          keep([...accounts, { ...account, id, createdAt: new Date().toISOString() }]);
          return id;
        },
        updateAccount(id, changes) {
          if (get().accounts.some((account) => account.id === id)) change(id, changes);
          else console.warn(`[savedAccountsStore] updateAccount: no account found with id "${id}"`);
        },
        removeAccount: (id) => set(without((account) => account.id === id)),
        async removeAccessKeyProfile(profileName) {
          const remaining = without((account) => usesAwsProfile(account, profileName));
          if (remaining.accounts.length === get().accounts.length) return;
          try {
            await saveAccounts(remaining.accounts);
          } finally {
            set(remaining);
          }
        },
        setActiveAccount: (id) =>
          set(({ accounts }) => ({
            activeAccountId: id,
            accounts: accounts.map((account) =>
              account.id === id ? { ...account, lastUsed: new Date().toISOString() } : account,
            ),
          })),
        getActiveAccount: () => get().accounts.find(({ id }) => id === get().activeAccountId) ?? null,
        resetAccounts: () => set({ accounts: [], activeAccountId: null }),
      };
    },
    {
      name: 'saved-aws-accounts',
      version: 2,
      storage: accountStorage,
      partialize: ({ accounts, activeAccountId }): StoredAccounts => ({ accounts, activeAccountId }),
      // What earlier versions stored has the same form.
      migrate: (stored) => stored as StoredAccounts,
    },
  ),
);
