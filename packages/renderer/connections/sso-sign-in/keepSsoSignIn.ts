import type { SsoSession } from '@corvane/bridge/sign-in/identityCenter.ts';
import { keepAccount } from '../browser-sign-in/keepAccount.ts';
import { showSsoSession } from '../session/switchToSavedAccount.ts';
import type { SavedAccount, SavedAccountInput } from '../stores/savedAccount.ts';
import { isSameSsoIdentity, type SsoProfile, ssoProfilesStore } from '../stores/ssoProfilesStore.ts';

/** A role that the user has signed in to. */
export type NewSsoProfile = Omit<SsoProfile, 'id' | 'createdAt' | 'lastUsed'>;

/** Saves a sign-in that has just succeeded as an SSO profile and an account, and shows its session. */
export function keepSsoSignIn(profile: NewSsoProfile, session: SsoSession, renewed?: SavedAccount): void {
  const account: SavedAccountInput = {
    label: profile.name,
    profileName: profile.name,
    authMethod: 'sso',
    region: profile.defaultRegion,
    ssoStartUrl: profile.startUrl,
    ssoRegion: profile.ssoRegion,
    ssoAccountId: profile.accountId,
    ssoRoleName: profile.roleName,
    expiresAt: profile.expiresAt,
  };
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
