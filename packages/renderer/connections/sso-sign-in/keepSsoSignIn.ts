import type { SsoSession } from '@corvane/bridge/sign-in/identityCenter.ts';
import { showSsoSession } from '../session/switchToSavedAccount.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import { type SavedAccount, signInNameOf } from '../stores/savedAccount.ts';
import {
  accountInputOf,
  isSameSsoIdentity,
  type SsoProfileInput,
  ssoProfilesStore,
} from '../stores/ssoProfilesStore.ts';

/** Saves a sign-in that has just succeeded as an SSO profile and an account, and shows its session. */
export function keepSsoSignIn(profile: SsoProfileInput, session: SsoSession, renewed?: SavedAccount): void {
  const account = { ...accountInputOf(profile), ...(renewed && { profileName: signInNameOf(renewed) }) };
  const { profiles, addProfile, updateProfile } = ssoProfilesStore.getState();
  const known = profiles.find((one) => isSameSsoIdentity(one, account));
  // A renewal knows the AWS account only by its id.
  if (known) updateProfile(known.id, { ...profile, accountName: profile.accountName ?? known.accountName });
  else addProfile(profile);
  showSsoSession(
    keepAccount(account, renewed, (one) => isSameSsoIdentity(profile, one)),
    session,
  );
}
