import { sendWindowEvent, type WindowEvents } from '../window/index.ts';
import type { AuthMethod, SavedAccount } from './stores/savedAccount.ts';

/** Opens Auth Doctor, to explain this failure or to examine this profile of the AWS files. */
export function openAuthDoctor(detail: WindowEvents['mirelo:open-auth-doctor'] = {}): void {
  sendWindowEvent('mirelo:open-auth-doctor', detail);
}

/** Opens the TLS and proxy settings, at those of this compatible server. */
export function openNetworkSettings(detail: WindowEvents['mirelo:open-network-settings'] = {}): void {
  sendWindowEvent('mirelo:open-network-settings', detail);
}

/** Opens the sign-in dialog of a method: to renew the account, or for a new identity. */
export function requestProfileAuthentication(method: AuthMethod, account?: SavedAccount): void {
  if (account?.endpointUrl) sendWindowEvent('mirelo:open-compatible-connection', { account });
  else sendWindowEvent('aws-profile-authenticate', { method, ...(account && { account }) });
}
