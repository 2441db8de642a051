import type { EndpointConfig } from '../connections/compatibleEndpoints.ts';
import type { AuthMode } from '../connections/signIn.ts';
import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';

/** A portal of IAM Identity Center: its address, and the Region that Identity Center runs in. */
export interface SsoPortal {
  startUrl: string;
  region: string;
}

/** A device sign-in that waits for the user, who confirms the code on the verification page. */
export interface DeviceAuthorization {
  deviceCode: string;
  userCode: string;
  verificationUri: string;
  /** The page with the code filled in. */
  verificationUriComplete: string;
  /** In seconds, as is `interval`. */
  expiresIn: number;
  interval: number;
}

/** A sign-in to a portal without its secrets. The time is in milliseconds. */
export interface SsoTokenData extends SsoPortal {
  expiresAt: number;
}

export interface SsoAccount {
  accountId: string;
  accountName?: string | undefined;
  emailAddress?: string | undefined;
}

export interface SsoRole {
  roleName: string;
  accountId: string;
}

/** The role to work with. Without a portal it is one of the portal last signed in to. */
export interface SsoRoleRequest {
  accountId: string;
  roleName: string;
  /** The Region of the session. */
  region: string;
  profileName?: string | undefined;
  startUrl?: string | undefined;
  ssoRegion?: string | undefined;
}

export interface SsoSession {
  success: true;
  session: { credentialType: 'sso'; region: string; profileName: string | null };
  buckets: string[];
  /** In milliseconds. */
  expiresAt: number;
}

/** How the portal last signed in to stands. */
type SsoStatus =
  { success: true; authenticated: false } | ({ success: true; authenticated: true } & SsoTokenData);

/** Who is signed in, and where; without a method nobody is. */
export interface AwsSessionStatus {
  authMethod: AuthMode | null;
  profileName: string | null;
  region?: string;
  /** Only with a compatible server. */
  endpoint?: EndpointConfig;
  /** In milliseconds; none for credentials that stay valid. */
  expiresAt?: number;
}

/** Signing in through IAM Identity Center. */
export const identityCenterRequests = {
  startSSOAuth: request<SsoPortal, ({ success: true } & DeviceAuthorization) | Failure>(
    'auth/sso/start',
    'reads',
  ),
  /**
   * Asks once whether the user has confirmed. "AUTHORIZATION_PENDING" and "SLOW_DOWN" say not yet,
   * "EXPIRED_TOKEN" too late, and "SUPERSEDED" that another sign-in or a cancellation took its place.
   */
  pollSSOToken: request<{ deviceCode: string }, { success: true; tokenData: SsoTokenData } | Failure>(
    'auth/sso/poll',
    'reads',
  ),
  cancelSSOAuth: request<{ deviceCode: string }, { success: true }>('auth/sso/cancel', 'reads'),
  refreshSSOToken: ask<{ success: true; tokenData: SsoTokenData } | Failure>('auth/sso/refresh', 'reads'),
  listSSOAccounts: ask<{ success: true; accounts: SsoAccount[] } | Failure>('auth/sso/listAccounts', 'reads'),
  listSSORoles: request<{ accountId: string }, { success: true; roles: SsoRole[] } | Failure>(
    'auth/sso/listRoles',
    'reads',
  ),
  resolveSSOCredentials: request<SsoRoleRequest, SsoSession | Failure>(
    'auth/sso/resolveCredentials',
    'reads',
  ),
  checkSSOStatus: ask<SsoStatus>('auth/sso/status', 'reads'),
  logoutSSO: ask<Done>('auth/sso/logout', 'reads'),
  getAwsSessionStatus: ask<{ success: true; session: AwsSessionStatus | null }>(
    'auth/session/status',
    'reads',
  ),
};
