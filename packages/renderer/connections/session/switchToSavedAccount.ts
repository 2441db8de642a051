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
import { signInOrStay } from './actualSession.ts';

export type SwitchResult =
  | { success: true; buckets: string[] }
  /** With `reauthenticationRequired`, the account's sign-in dialog has opened. */
  | (Failure & { reauthenticationRequired?: true });

/** Signs in to a saved account. When that fails, the user stays signed in as before. */
export async function switchToSavedAccount(account: SavedAccount): Promise<SwitchResult> {
  if (account.authMethod === 'accessKey') return await switchToKeys(account);
  if (hasExpired(account)) return askToSignInAgain(account);
  return account.authMethod === 'cli' ? await switchToCliLogin(account) : await switchToSsoRole(account);
}

/** Whether the account's session has ended, so that the user must sign in again. */
export function hasExpired({ authMethod, expiresAt }: SavedAccount): boolean {
  return authMethod !== 'accessKey' && expiresAt !== undefined && expiresAt <= Date.now();
}

function askToSignInAgain(account: SavedAccount): SwitchResult {
  requestProfileAuthentication(account.authMethod, account);
  return {
    success: false,
    reauthenticationRequired: true,
    error: 'Reauthentication required. Complete sign-in to use this profile.',
  };
}

async function switchToCliLogin(account: SavedAccount): Promise<SwitchResult> {
  const { cliProfileName, region } = account;
  if (!cliProfileName) return askToSignInAgain(account);
  const reply = await signInOrStay(() => api.getCLICredentials({ region, profileName: cliProfileName }));
  if (!reply.success) return reply.isOffline ? reply : askToSignInAgain(account);
  showCliSession(account, reply);
  return { success: true, buckets: reply.buckets };
}

async function switchToSsoRole(account: SavedAccount): Promise<SwitchResult> {
  const { ssoAccountId, ssoRoleName, ssoStartUrl: startUrl, ssoRegion, region } = account;
  if (!ssoAccountId || !ssoRoleName)
    return { success: false, error: 'SSO account is missing accountId/roleName.' };
  const role = { accountId: ssoAccountId, roleName: ssoRoleName, startUrl, ssoRegion };
  const request = { ...role, region, profileName: signInNameOf(account) };
  const reply = await signInOrStay(() => api.resolveSSOCredentials(request));
  if (!reply.success) return reply.isOffline ? reply : askToSignInAgain(account);
  showSsoSession(account, reply);
  return { success: true, buckets: reply.buckets };
}

async function switchToKeys(account: SavedAccount): Promise<SwitchResult> {
  const { id, accessKeyId, endpointUrl, forcePathStyle, profileName, region } = account;
  const reply = await signInOrStay(() =>
    // The profiles of the AWS files are for AWS; a compatible server has its keys in the account.
    profileName && !endpointUrl
      ? api.loginWithAwsProfile({ profileName, region })
      : api.secureStoreActivateAccount(id),
  );
  if (!reply.success) {
    // The dialog knows the rest of the server already.
    if (endpointUrl && reply.reauthenticationRequired) return askToSignInAgain(account);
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
