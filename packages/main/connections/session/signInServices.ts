import type { AwsCredentialIdentity, AwsCredentialIdentityProvider } from '@aws-sdk/types';

/** Who an AWS CLI login belonged to when the user signed in. */
export interface CliSessionIdentity {
  account: string;
  arn?: string;
  /** The principal without what changes from login to login; see `hashCliPrincipal`. */
  arnHash: string;
  capturedAt: string;
  accessKeyId?: string;
}

/** The private folder in which the AWS CLI keeps one login. */
export interface IsolatedAwsPaths {
  configPath: string;
  credentialsPath: string;
  cliCacheDir: string;
  dir: string;
}

/** The logins through the AWS CLI, as connections use them. */
export interface CliLogins {
  /** Fails at once for a Region that cannot be one. The login of the session unless a profile is named. */
  createCliCredentialProvider(region?: string, profileName?: string): AwsCredentialIdentityProvider;
  /** The profile that the session signs with; none for the default login. */
  getActiveCliProfile(): string | undefined;
  getCliSessionIdentity(profileName: string): CliSessionIdentity | undefined;
  getIsolatedAwsPaths(profileName?: string): IsolatedAwsPaths;
  getAwsCliPath(): string;
  clearCliSessionIdentity(profileName: string): void;
  clearAllCliSessionIdentities(): void;
}

/** A sign-in to a portal of IAM Identity Center. Times are in milliseconds. */
export interface SsoToken {
  accessToken: string;
  refreshToken?: string;
  startUrl: string;
  region: string;
  expiresAt: number;
  clientSecretExpiresAt?: number;
}

/** Keys of a role; the expiration is in milliseconds, 0 when unknown. */
export interface RoleCredentials extends Pick<AwsCredentialIdentity, 'accessKeyId' | 'secretAccessKey'> {
  sessionToken: string;
  expiration: number;
}

/** The portals of IAM Identity Center, as connections use them. */
export interface SsoPortals {
  /** The token of a portal, or of the one last signed in to. */
  retrieveSSOTokens(startUrl?: string, region?: string): SsoToken | null;
  refreshSSOToken(startUrl: string, region: string): Promise<SsoToken>;
  getRoleCredentials(
    accessToken: string,
    accountId: string,
    roleName: string,
    region: string,
  ): Promise<RoleCredentials>;
  /** Forgets every portal's token; never fails. */
  clearSSOTokens(): void;
}
