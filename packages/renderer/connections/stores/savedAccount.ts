import type {
  SavedAccount as StoredAccount,
  WithoutSecret,
} from '@corvane/bridge/connections/savedCredentials.ts';
import type { SsoMetadata } from './connection.ts';

export type AuthMethod = StoredAccount['authMethod'];

/** A connection that the user keeps, as the window knows it: its secrets stay in the main process. */
export interface SavedAccount
  extends Omit<WithoutSecret<StoredAccount>, 'hasSecret' | 'requiresReauthentication'> {
  region: string;
  /** ISO times. */
  createdAt: string;
  lastUsed?: string | undefined;
  /** The profile of an AWS CLI login, which identifies such an account. */
  cliProfileName?: string | undefined;
  /** When an SSO or CLI session ends, in milliseconds. */
  expiresAt?: number | undefined;
  /** Only on accounts that were read from the main process, as is `requiresReauthentication`. */
  hasSecret?: boolean;
  requiresReauthentication?: boolean;
}

/** What an account is saved or changed with. The secrets only pass through to the main process. */
export type SavedAccountInput = Omit<SavedAccount, 'id' | 'createdAt'> &
  Pick<StoredAccount, 'secretAccessKey' | 'sessionToken'>;

/** What the main process calls the account's sign-ins. It outlasts a new label, so that work begun before is found again. */
export function signInNameOf({ profileName, label }: Pick<SavedAccount, 'profileName' | 'label'>): string {
  return profileName || label;
}

/** Whether the account gets its keys from this profile of the user's AWS files. */
export function usesAwsProfile(account: SavedAccount, profileName: string): boolean {
  return account.authMethod === 'accessKey' && !account.endpointUrl && account.profileName === profileName;
}

/** The role behind an SSO account. A session whose end is unknown counts as lasting an hour. */
export function ssoMetadataOf(account: SavedAccount, expiresAt = Date.now() + 3_600_000): SsoMetadata {
  return {
    startUrl: account.ssoStartUrl ?? '',
    identityCenterRegion: account.ssoRegion || account.region,
    accountId: account.ssoAccountId ?? '',
    roleName: account.ssoRoleName ?? '',
    expiresAt,
  };
}
