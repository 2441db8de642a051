import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { accountOfSsoProfile, isSameSsoIdentity, type SsoProfile } from '../stores/ssoProfilesStore.ts';
import { type SwitchResult, switchToSavedAccount } from './switchToSavedAccount.ts';

/** Signs in to a profile of IAM Identity Center, and keeps it as a saved account. */
export async function switchToSsoProfile(profile: SsoProfile): Promise<SwitchResult> {
  const { accounts, addAccount } = savedAccountsStore.getState();
  const saved = accounts.find((account) => isSameSsoIdentity(profile, account));
  const account = accountOfSsoProfile(profile);
  return await switchToSavedAccount(saved ?? { ...account, id: addAccount(account) });
}
