import type { SavedAccount, SavedAccountInput } from './savedAccount.ts';
import { savedAccountsStore } from './savedAccountsStore.ts';

/** Saves an account as signed in to now: in the renewed one, in one that is the same identity, or as a new one. */
export function keepAccount(
  account: SavedAccountInput,
  renewed: SavedAccount | undefined,
  isSameIdentity: (one: SavedAccount) => boolean = () => false,
): SavedAccount {
  const { accounts, addAccount, updateAccount } = savedAccountsStore.getState();
  const known = accounts.find(({ id }) => id === renewed?.id) ?? accounts.find(isSameIdentity);
  if (known) updateAccount(known.id, account);
  const id = known?.id ?? addAccount(account);
  return savedAccountsStore.getState().accounts.find((one) => one.id === id)!;
}
