import type { SsoPortals, SsoToken } from '../session/signInServices.ts';

export interface NativeSsoStatus
  extends Pick<SsoToken, 'startUrl' | 'region' | 'expiresAt' | 'clientSecretExpiresAt'> {
  hasRefreshToken: boolean;
}

/** What is known of the sign-in to the active portal of IAM Identity Center, without its tokens. */
export function getNativeSsoStatus(sso: Pick<SsoPortals, 'retrieveSSOTokens'>): NativeSsoStatus | null {
  const token = sso.retrieveSSOTokens();
  if (!token?.accessToken) return null;
  const { startUrl, region, expiresAt, refreshToken, clientSecretExpiresAt } = token;
  return {
    startUrl,
    region,
    expiresAt,
    hasRefreshToken: Boolean(refreshToken),
    ...(clientSecretExpiresAt && { clientSecretExpiresAt }),
  };
}
