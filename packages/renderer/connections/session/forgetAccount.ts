import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { saveAccounts } from '../stores/storedAccounts.ts';

/** Forgets a saved account with its keys. Fails, and leaves it in the list, when the main process keeps it. */
export async function forgetAccount(id: string): Promise<void> {
  const { accounts, removeAccount } = savedAccountsStore.getState();
  await saveAccounts(accounts.filter((account) => account.id !== id));
  removeAccount(id);
}
