import { CreateTokenCommand, type CreateTokenRequest } from '@aws-sdk/client-sso-oidc';
import type { PortalClients } from './portalClients.ts';
import type { PortalToken } from './portalTokens.ts';

/** What the program is registered with at a portal's sign-in service. */
export type Registration = Pick<
  PortalToken,
  'startUrl' | 'region' | 'clientId' | 'clientSecret' | 'clientSecretExpiresAt'
>;

type Grant = Pick<CreateTokenRequest, 'grantType' | 'deviceCode' | 'refreshToken'>;

/** Asks for a portal's token, in exchange for a confirmed device code or a refresh token. */
export async function requestToken(
  clients: PortalClients,
  registration: Registration,
  grant: Grant,
  abortSignal?: AbortSignal,
): Promise<PortalToken> {
  const { startUrl, region, clientId, clientSecret, clientSecretExpiresAt } = registration;
  const command = new CreateTokenCommand({ clientId, clientSecret, ...grant });
  const answer = await clients.signIn(region).send(command, abortSignal && { abortSignal });
  const { accessToken, expiresIn = 0, refreshToken = grant.refreshToken } = answer;
  if (!accessToken) throw new Error('IAM Identity Center returned no token');
  return {
    startUrl,
    region,
    clientId,
    clientSecret,
    clientSecretExpiresAt,
    accessToken,
    expiresAt: Date.now() + expiresIn * 1000,
    ...(refreshToken && { refreshToken }),
  };
}
