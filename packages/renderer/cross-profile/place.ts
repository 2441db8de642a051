import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import { type SavedAccount, savedAccountsStore } from '../connections/index.ts';

/** From where to where something goes. */
export interface Route {
  source: CrossProfileLocation;
  destination: CrossProfileLocation;
}

/** One side as it is filled in. The account is empty while none is chosen. */
export interface PlaceForm {
  accountId: string;
  bucket: string;
  prefix: string;
}

/** The profile that a source is most likely meant to be in. */
export function likelySourceAccount(): string {
  const { accounts, getActiveAccount } = savedAccountsStore.getState();
  return (getActiveAccount() ?? accounts[0])?.id ?? '';
}

/** The place as it is sent; nothing while the account or the bucket is missing. */
export function locationOf(
  { accountId, bucket, prefix }: PlaceForm,
  accounts: readonly SavedAccount[],
): CrossProfileLocation | undefined {
  const account = accounts.find(({ id }) => id === accountId);
  if (!account || !bucket.trim()) return undefined;
  return { accountId, bucket: bucket.trim(), prefix, region: account.region };
}

/** Stands below the field: without the "/", files would get its last part in front of their names. */
export const prefixHint = 'A folder ends with “/”.';

/** No folder's name begins with "/" unless the one that was open has such a name: whoever types it means the bucket's root. */
export function typedPrefix(text: string, preset: string): string {
  return preset.startsWith('/') ? text : text.replace(/^\/+/, '');
}
