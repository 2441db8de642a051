import { type FolderSyncProfile, isFirstRunConfirmed } from '@corvane/bridge/folder-sync/profile.ts';
import type { FolderSyncServices } from './services.ts';
import type { SyncStore } from './store/syncStore.ts';

type Account = Pick<FolderSyncServices, 'identity'>;

/** Whether a profile belongs to who is signed in, also when an earlier version has named them otherwise. */
export function isOwn(
  { accountIdentifier, firstRunConfirmed }: FolderSyncProfile,
  { identity }: Account,
): boolean {
  if (accountIdentifier === undefined) return false;
  const [name, ...formerNames] = identity.accountIdentifiers();
  // Only earlier versions have left this open. What they call an account may be another one's name at AWS.
  const isEarlier = firstRunConfirmed === undefined;
  return accountIdentifier === name || (isEarlier && formerNames.includes(accountIdentifier));
}

/** The profiles of who is signed in. */
export function ownProfiles(
  account: Account,
  { profiles }: Pick<SyncStore, 'profiles'>,
): FolderSyncProfile[] {
  return profiles.getProfiles().filter((profile) => isOwn(profile, account));
}

/** Whether somebody else than who is signed in has made a profile: the window hears nothing of it. */
export function isForeign(profileId: string, account: Account, { profiles }: Pick<SyncStore, 'profiles'>) {
  const profile = profiles.getProfile(profileId);
  return profile !== undefined && !isOwn(profile, account);
}

/** Whether runs of a profile may begin that nobody has asked for. */
export function mayRunByItself(profile: FolderSyncProfile, account: Account): boolean {
  return profile.enabled && mayGoOnByItself(profile, account);
}

/** Whether what a profile's runs have left may go on unasked, also after the profile was switched off. */
export function mayGoOnByItself(profile: FolderSyncProfile, { identity }: Account): boolean {
  // Two servers may have the same keys: the names of earlier versions do not tell them apart.
  const isSurelyOwn =
    profile.accountIdentifier !== undefined && profile.accountIdentifier === identity.accountIdentifiers()[0];
  return isSurelyOwn && isFirstRunConfirmed(profile);
}
