import { isSameEndpoint } from '@corvane/bridge/connections/isSameEndpoint.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { authMethodStore } from '../stores/authMethodStore.ts';
import { connectionKey } from '../stores/connectionKey.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { keepAccount } from '../stores/keepAccount.ts';
import {
  type SavedAccount,
  type SavedAccountInput,
  signInNameOf,
  usesAwsProfile,
} from '../stores/savedAccount.ts';
import { savedAccountsStore } from '../stores/savedAccountsStore.ts';
import { saveAccounts } from '../stores/storedAccounts.ts';
import { untilSessionSettles } from './actualSession.ts';
import { expectConnection } from './expectConnection.ts';

/**
 * Saves the present connection as an account with this name. One that is saved already gets the name. Fails, and leaves the
 * accounts as they were, unless the main process can sign in with it again.
 */
export async function saveSession(label: string): Promise<void> {
  const connection = connectionKey();
  const profileName = await findProfileName();
  await expectConnection(connection);
  const { accounts, getActiveAccount, removeAccount, updateAccount, setActiveAccount } =
    savedAccountsStore.getState();
  const active = getActiveAccount();
  const session = active ? { ...active, profileName: nameOfSession(active) } : accountOfSession(profileName);
  const saved = keepAccount({ ...session, label }, active ?? undefined, (one) =>
    isSameIdentity(one, session),
  );
  try {
    await saveAccounts(savedAccountsStore.getState().accounts);
    const kept = await answerOf(api.secureStoreGetAccounts());
    const isKeyMissing = kept.accounts.some(
      ({ id, requiresReauthentication }) => id === saved.id && requiresReauthentication,
    );
    if (isKeyMissing && !(await hasAwsProfile(saved)))
      throw new Error(
        'Corvane does not have the keys of this connection any more. Sign in again to save it.',
      );
  } catch (error) {
    const before = accounts.find(({ id }) => id === saved.id);
    if (before) updateAccount(saved.id, before);
    else removeAccount(saved.id);
    throw error;
  }
  await untilSessionSettles();
  if (connectionKey() === connection) setActiveAccount(saved.id);
}

/** What the main process has signed in with: the window may show an account's own name instead. */
async function findProfileName(): Promise<string> {
  await untilSessionSettles();
  const { session } = await answerOf(api.getAwsSessionStatus());
  return session?.profileName ?? '';
}

/** Whether the account gets its keys from a profile that is there. */
async function hasAwsProfile(account: SavedAccount): Promise<boolean> {
  const { profiles } = await answerOf(api.fetchAwsProfiles());
  return profiles.some(({ profileName }) => usesAwsProfile(account, profileName));
}

/** What was begun under the account's name is found again by it. With access keys of AWS, the name is that of a profile. */
function nameOfSession(account: SavedAccount): string | undefined {
  const isAwsProfile = account.authMethod !== 'sso' && !account.endpointUrl;
  return isAwsProfile ? account.profileName : signInNameOf(account);
}

function accountOfSession(profileName: string): Omit<SavedAccountInput, 'label'> {
  const { accessKeyId, region, endpointUrl, forcePathStyle, ssoMetadata } = credentialsStore.getState();
  const authMethod = authMethodStore.getState().currentMethod ?? 'accessKey';
  const session = { authMethod, region, profileName };
  if (authMethod === 'cli') return { ...session, cliProfileName: profileName };
  if (authMethod === 'sso')
    return {
      ...session,
      ssoStartUrl: ssoMetadata?.startUrl,
      ssoRegion: ssoMetadata?.identityCenterRegion,
      ssoAccountId: ssoMetadata?.accountId,
      ssoRoleName: ssoMetadata?.roleName,
      expiresAt: ssoMetadata?.expiresAt,
    };
  if (endpointUrl) return { ...session, accessKeyId, endpointUrl, forcePathStyle };
  // The window knows the id of keys that were typed in, but not of those in a profile of the AWS files.
  return accessKeyId.endsWith('_MANAGED') ? session : { authMethod, region, accessKeyId };
}

const identity = [
  'authMethod',
  'accessKeyId',
  'profileName',
  'cliProfileName',
  'ssoStartUrl',
  'ssoAccountId',
  'ssoRoleName',
] as const;

function isSameIdentity(one: SavedAccount, other: Omit<SavedAccountInput, 'label'>): boolean {
  return (
    isSameEndpoint(one.endpointUrl, other.endpointUrl) &&
    identity.every((field) => one[field] === other[field])
  );
}
