/*
 * Builds an `AccountClients` for tests on a plain record of keys instead of real storage. The
 * record is read at each lookup, so a test's later change to it shows.
 */
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { AccountClients } from '../connections/index.ts';

type Keys = Pick<SavedAccount, 'accessKeyId' | 'secretAccessKey' | 'sessionToken' | 'endpointUrl' | 'region'>;

/** For tests: saved accounts by their ids, which are also their labels. A test may change them. */
export function testAccounts(accounts: Record<string, Keys>) {
  const stored = (id: string): SavedAccount | null =>
    accounts[id] ? { id, label: id, authMethod: 'accessKey', ...accounts[id] } : null;
  const saved = {
    unlock: async () => {},
    getStoredAccount: stored,
    // An id whose keys were set to undefined gives null, which becomes an empty array and drops
    // out of the list.
    listStoredAccounts: () => Object.keys(accounts).flatMap((id) => stored(id) ?? []),
  };
  const noPortal = () => Promise.reject(new Error('No portal.'));
  const accountClients = new AccountClients({
    saved,
    sso: { retrieveSSOTokens: () => null, refreshSSOToken: noPortal, getRoleCredentials: noPortal },
    network: { awsClientNetworkConfig: () => ({}), networkOptionsSnapshot: () => undefined },
  });
  return { saved, accountClients };
}
