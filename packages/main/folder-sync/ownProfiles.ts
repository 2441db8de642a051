import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { FolderSyncServices } from './services.ts';

type Account = Pick<FolderSyncServices, 'identity'>;

/** Whether a profile belongs to who is signed in, also when an earlier version has named them otherwise. */
export function isOwn({ accountIdentifier }: FolderSyncProfile, { identity }: Account): boolean {
  return accountIdentifier !== undefined && identity.accountIdentifiers().includes(accountIdentifier);
}

/** Whether runs of a profile may begin that nobody has asked for. */
export function mayRunByItself(profile: FolderSyncProfile, { identity }: Account): boolean {
  // Two servers may have the same keys: the names of earlier versions do not tell them apart.
  const isSurelyOwn =
    profile.accountIdentifier !== undefined && profile.accountIdentifier === identity.accountIdentifiers()[0];
  return profile.enabled && isSurelyOwn && (profile.firstRunConfirmed ?? Boolean(profile.lastSyncAt));
}
