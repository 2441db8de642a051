import { signInCancelled } from '@corvane/bridge/connections/signIn.ts';
import type { Failure } from '@corvane/bridge/failure.ts';
import type { CliSignIn } from '@corvane/bridge/sign-in/cliLogin.ts';
import type { SsoSession } from '@corvane/bridge/sign-in/identityCenter.ts';
import { requestProfileAuthentication } from '../signInRequests.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { CLI_MANAGED } from '../stores/connection.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { type SavedAccount, signInNameOf, ssoMetadataOf } from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { showSsoProfileOf } from '../stores/ssoProfilesStore.ts';
import { changeAccount, type Stayed } from './accountSwitch.ts';
import { signInOrStay } from './actualSession.ts';

export type SwitchResult =
  | { success: true; buckets: string[] }
  | Stayed
  /** With `reauthenticationRequired`, the account's sign-in dialog has opened. */
  | (Failure & { reauthenticationRequired?: true; hasStayed?: undefined });

/** Switches to a saved account, or opens its sign-in dialog where only that can help. */
export async function switchToSavedAccount(account: SavedAccount): Promise<SwitchResult> {
  const result = mustSignInAgain(account)
    ? reauthenticationRequired
    : await changeAccount(account, () => signInToSavedAccount(account));
  if (!result.success && !result.hasStayed && result.reauthenticationRequired)
    requestProfileAuthentication(account.authMethod, account);
  return result;
}

/** Signs in to a saved account and shows it, beside what the user does. */
export async function signInToSavedAccount(account: SavedAccount): Promise<SwitchResult> {
  if (account.authMethod === 'accessKey') return await signInWithKeys(account);
  if (mustSignInAgain(account)) return reauthenticationRequired;
  return account.authMethod === 'cli' ? await signInWithCliLogin(account) : await signInToSsoRole(account);
}

/** Whether the account's session has ended, so that the user must sign in again. */
export function hasExpired({ authMethod, expiresAt }: SavedAccount): boolean {
  return authMethod !== 'accessKey' && expiresAt !== undefined && expiresAt <= Date.now();
}

function mustSignInAgain(account: SavedAccount): boolean {
  return hasExpired(account) || (account.authMethod === 'cli' && !account.cliProfileName);
}

const reauthenticationRequired: SwitchResult = {
  success: false,
  reauthenticationRequired: true,
  error: 'Reauthentication required. Complete sign-in to use this profile.',
};

/** A new sign-in mends neither a missing network nor a change of mind. */
function explainRefusal(reply: Failure): SwitchResult {
  return reply.isOffline || reply.error === signInCancelled ? reply : reauthenticationRequired;
}

async function signInWithCliLogin(account: SavedAccount): Promise<SwitchResult> {
  const { cliProfileName: profileName, region } = account;
  const reply = await signInOrStay(() => api.getCLICredentials({ region, profileName }));
  if (!reply.success) return explainRefusal(reply);
  showCliSession(account, reply);
  return { success: true, buckets: reply.buckets };
}

async function signInToSsoRole(account: SavedAccount): Promise<SwitchResult> {
  const { ssoAccountId, ssoRoleName, ssoStartUrl: startUrl, ssoRegion, region } = account;
  if (!ssoAccountId || !ssoRoleName)
    return { success: false, error: 'SSO account is missing accountId/roleName.' };
  const role = { accountId: ssoAccountId, roleName: ssoRoleName, startUrl, ssoRegion };
  const request = { ...role, region, profileName: signInNameOf(account) };
  const reply = await signInOrStay(() => api.resolveSSOCredentials(request));
  if (!reply.success) return explainRefusal(reply);
  showSsoSession(account, reply);
  return { success: true, buckets: reply.buckets };
}

async function signInWithKeys(account: SavedAccount): Promise<SwitchResult> {
  const { id, accessKeyId, endpointUrl, forcePathStyle, profileName, region } = account;
  const reply = await signInOrStay(() =>
    // The profiles of the AWS files are for AWS; a compatible server has its keys in the account.
    profileName && !endpointUrl
      ? api.loginWithAwsProfile({ profileName, region })
      : api.secureStoreActivateAccount(id),
  );
  if (!reply.success) {
    // The dialog knows the rest of the server already.
    if (endpointUrl && reply.reauthenticationRequired) return reauthenticationRequired;
    const { error, isOffline } = reply;
    return {
      success: false,
      error: error || 'Reauthentication is required for this account.',
      ...(isOffline && { isOffline }),
    };
  }

  const { buckets } = reply;
  credentialsStore.getState().setManagedSession({
    credentialType: 'accessKey',
    accessKeyId,
    region: region || 'us-east-1',
    endpointUrl,
    forcePathStyle,
  });
  showAccount(account, buckets);
  return { success: true, buckets };
}

/** Shows the CLI account whose session has just begun. */
export function showCliSession(
  account: SavedAccount,
  { accountId, buckets, session, expiresAt }: CliSignIn,
): void {
  const accessKeyId = accountId ? `${CLI_MANAGED}_${accountId}` : CLI_MANAGED;
  const { region } = account;
  credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', accessKeyId, region });
  savedAccountsStore.getState().updateAccount(account.id, { expiresAt });
  showAccount(account, buckets, session.profileName || account.profileName);
}

/** Shows the SSO account whose session has just begun. */
export function showSsoSession(account: SavedAccount, { buckets, expiresAt }: SsoSession): void {
  const ssoMetadata = ssoMetadataOf(account, expiresAt);
  credentialsStore.getState().setSSOCredentials({ region: account.region, ssoMetadata });
  savedAccountsStore.getState().updateAccount(account.id, { expiresAt });
  showSsoProfileOf(account);
  showAccount(account, buckets);
}

/** Shows the account whose session has just begun. */
export function showAccount(
  { id, authMethod, label }: Pick<SavedAccount, 'id' | 'authMethod' | 'label'>,
  buckets: string[],
  profileName = label,
): void {
  credentialsStore.getState().setProfileName(profileName);
  credentialsStore.getState().setBuckets(buckets);
  authMethodStore.getState().setAuthMethod(authMethod);
  savedAccountsStore.getState().setActiveAccount(id);
}
