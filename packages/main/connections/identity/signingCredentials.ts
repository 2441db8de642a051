import type { AwsCredentialIdentity, AwsCredentialIdentityProvider } from '@aws-sdk/types';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { SessionCredentials } from '../session/session.ts';

/** What a session holds in place of keys while the AWS CLI keeps them: this and the account's number. */
export const CLI_MANAGED_ACCESS_KEY_PREFIX = 'CLI_MANAGED_';
export const CLI_MANAGED_SECRET_PLACEHOLDER = 'CLI_MANAGED_DO_NOT_USE_DIRECTLY';

/** Nothing can be signed with this session now. The message is for the user. */
export class SigningCredentialsUnavailableError extends Error {
  override readonly name = 'SigningCredentialsUnavailable';
  readonly code = 'SigningCredentialsUnavailable';
}

/** Whether these stand in for keys that the AWS CLI keeps. No server may ever see them. */
export function isCliManagedPlaceholder(
  credentials: Pick<AwsCredentialIdentity, 'accessKeyId' | 'secretAccessKey'> | null,
): boolean {
  if (!credentials) return false;
  const { accessKeyId, secretAccessKey } = credentials;
  const standsForKeyId =
    typeof accessKeyId === 'string' && accessKeyId.startsWith(CLI_MANAGED_ACCESS_KEY_PREFIX);
  return standsForKeyId || secretAccessKey === CLI_MANAGED_SECRET_PLACEHOLDER;
}

export type SigningKeys = Omit<SessionCredentials, 'region'>;

type KeysWithMore = Omit<SigningKeys, 'sessionToken'> & { sessionToken?: string | undefined };

interface SigningCredentialsRequest {
  current: SessionCredentials | null;
  authMode: AuthMode | null;
  region: string;
  getCliCredentialProvider?: (region: string) => AwsCredentialIdentityProvider;
}

/** The keys that really sign for the session, for what does not go through one of its clients. */
export async function resolveSigningCredentials({
  current,
  authMode,
  region,
  getCliCredentialProvider,
}: SigningCredentialsRequest): Promise<SessionCredentials> {
  if (!current) throw codedError('NotLoggedIn', 'Not logged in.');
  if (authMode !== 'cli' && !isCliManagedPlaceholder(current)) return current;
  if (!getCliCredentialProvider) {
    throw new SigningCredentialsUnavailableError(
      "Can't sign with the AWS CLI login session: the CLI credential provider is unavailable. Sign in again or use access keys.",
    );
  }

  let resolved: AwsCredentialIdentity;
  try {
    resolved = await getCliCredentialProvider(region)();
  } catch (error) {
    const reason = messageOf(error);
    throw new SigningCredentialsUnavailableError(
      `Couldn't resolve credentials from the AWS CLI login session${reason && ` (${reason})`}. Reauthenticate this profile and try again.`,
    );
  }
  const fault = faultOfCliCredentials(resolved);
  if (fault) {
    throw new SigningCredentialsUnavailableError(`${fault} Reauthenticate this profile and try again.`);
  }
  return { ...keysOf(resolved), region: current.region || region };
}

/** Why keys that came from the AWS CLI cannot sign; nothing when they can. */
export function faultOfCliCredentials(resolved: AwsCredentialIdentity): string | undefined {
  const { accessKeyId, secretAccessKey, expiration } = resolved;
  if (!accessKeyId || !secretAccessKey || isCliManagedPlaceholder(resolved)) {
    return 'The AWS CLI login session returned incomplete credentials.';
  }
  if (expiration && expiration.getTime() <= Date.now()) return 'The AWS CLI login session has expired.';
  return undefined;
}

/** Keys without what else comes with them. */
export function keysOf({ accessKeyId, secretAccessKey, sessionToken }: KeysWithMore): SigningKeys {
  return { accessKeyId, secretAccessKey, ...(sessionToken && { sessionToken }) };
}
