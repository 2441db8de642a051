import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { FolderSyncServices } from './services.ts';

type Account = Pick<FolderSyncServices, 'identity'>;

/** Whether a profile belongs to who is signed in, also when an earlier version has named them otherwise. */
export function isOwn({ accountIdentifier }: FolderSyncProfile, { identity }: Account): boolean {
  return accountIdentifier !== undefined && identity.accountIdentifiers().includes(accountIdentifier);
}

/** The same without doubt: two servers may have the same keys, and the names of earlier versions do not tell them apart. */
export function isSurelyOwn({ accountIdentifier }: FolderSyncProfile, { identity }: Account): boolean {
  return accountIdentifier !== undefined && accountIdentifier === identity.accountIdentifiers()[0];
}

/** Whether runs of a profile may begin that nobody has asked for. */
export function mayRunByItself(profile: FolderSyncProfile, account: Account): boolean {
  const isConfirmed = profile.firstRunConfirmed ?? Boolean(profile.lastSyncAt);
  return profile.enabled && isSurelyOwn(profile, account) && isConfirmed;
}
