import {
  GetRoleCredentialsCommand,
  paginateListAccountRoles,
  paginateListAccounts,
  type SSOClient,
  UnauthorizedException,
} from '@aws-sdk/client-sso';
import { SSOOIDCServiceException } from '@aws-sdk/client-sso-oidc';
import type { SsoAccount, SsoPortal, SsoRole } from '@corvane/bridge/sign-in/identityCenter.ts';
import type { RoleCredentials, SsoPortals, SsoToken } from '../../connections/index.ts';
import type { PortalClients } from './portalClients.ts';
import { PortalSessionEndedError } from './portalErrors.ts';
import type { PortalToken, PortalTokens } from './portalTokens.ts';
import { requestToken } from './requestToken.ts';

/** A token with less time left is renewed before it is used. */
const SPARE_MS = 5 * 60_000;

/** The portals that the user has signed in to, and what they offer. */
export class Portals implements SsoPortals {
  readonly #clients: PortalClients;
  readonly #tokens: PortalTokens;
  readonly #refreshes = new Map<PortalToken, Promise<PortalToken>>();

  constructor(clients: PortalClients, tokens: PortalTokens) {
    this.#clients = clients;
    this.#tokens = tokens;
  }

  retrieveSSOTokens(startUrl?: string, region = ''): SsoToken | null {
    const token = this.#tokens.get(startUrl ? { startUrl, region } : undefined);
    return token && { ...token };
  }

  /** Calls at the same time share one renewal, because a refresh token may work only once. */
  async refreshSSOToken(startUrl: string, region: string): Promise<SsoToken> {
    const token = this.#require({ startUrl, region });
    let refresh = this.#refreshes.get(token);
    if (!refresh) {
      refresh = this.#refresh(token).finally(() => this.#refreshes.delete(token));
      this.#refreshes.set(token, refresh);
    }
    return { ...(await refresh) };
  }

  async refreshActive(): Promise<SsoToken> {
    const { startUrl, region } = this.#require();
    return await this.refreshSSOToken(startUrl, region);
  }

  async getRoleCredentials(
    accessToken: string,
    accountId: string,
    roleName: string,
    region: string,
  ): Promise<RoleCredentials> {
    const command = new GetRoleCredentialsCommand({ accessToken, accountId, roleName });
    const { roleCredentials = {} } = await this.#clients.portal(region).send(command);
    const { accessKeyId, secretAccessKey, sessionToken, expiration = 0 } = roleCredentials;
    if (!accessKeyId || !secretAccessKey || !sessionToken) {
      throw new Error('IAM Identity Center returned incomplete role credentials');
    }
    return { accessKeyId, secretAccessKey, sessionToken, expiration };
  }

  clearSSOTokens(): void {
    this.#tokens.clear();
  }

  /** Makes a portal the active one, which is meant when none is named. */
  activate(portal: SsoPortal): void {
    this.#tokens.activate(portal);
  }

  /** The token of the active portal, unless the user has to sign in again. */
  usableToken(): SsoToken | null {
    const token = this.#tokens.get();
    return token && (token.expiresAt > Date.now() || !whyNotRenewable(token)) ? { ...token } : null;
  }

  /** Has the user asked to open a locked keyring if that holds the portal's token. */
  unlock(portal?: SsoPortal): Promise<void> {
    return this.#tokens.unlock(portal);
  }

  /** The token of a portal, or of the active one, renewed if it would not last. */
  async lastingToken(portal?: SsoPortal): Promise<SsoToken> {
    await this.unlock(portal);
    const token = this.#require(portal);
    if (token.expiresAt - Date.now() > SPARE_MS) return token;
    try {
      return await this.refreshSSOToken(token.startUrl, token.region);
    } catch (error) {
      const current = this.#require(token);
      if (current.expiresAt > Date.now()) return current;
      throw error;
    }
  }

  /** All accounts that the user may use through the active portal. Fails with "SSO_SESSION_EXPIRED" after its end. */
  listAccounts(): Promise<SsoAccount[]> {
    return this.#list(async (client, accessToken) => {
      const accounts: SsoAccount[] = [];
      for await (const { accountList = [] } of paginateListAccounts({ client }, { accessToken })) {
        for (const { accountId, accountName, emailAddress } of accountList) {
          if (accountId) accounts.push({ accountId, accountName, emailAddress });
        }
      }
      return accounts;
    });
  }

  /** All roles that the user may take in one of these accounts. Fails like the list of accounts. */
  listRoles(accountId: string): Promise<SsoRole[]> {
    return this.#list(async (client, accessToken) => {
      const roles: SsoRole[] = [];
      const pages = paginateListAccountRoles({ client }, { accessToken, accountId });
      for await (const { roleList = [] } of pages) {
        for (const { roleName } of roleList) {
          if (roleName) roles.push({ roleName, accountId });
        }
      }
      return roles;
    });
  }

  async #list<Item>(read: (client: SSOClient, accessToken: string) => Promise<Item[]>): Promise<Item[]> {
    try {
      const { accessToken, region } = await this.lastingToken();
      return await read(this.#clients.portal(region), accessToken);
    } catch (error) {
      const hasEnded = error instanceof PortalSessionEndedError || error instanceof UnauthorizedException;
      throw hasEnded ? new Error('SSO_SESSION_EXPIRED', { cause: error }) : error;
    }
  }

  #require(portal?: SsoPortal): PortalToken {
    const token = this.#tokens.get(portal);
    if (!token) throw new Error('No valid SSO session found');
    return token;
  }

  async #refresh(token: PortalToken): Promise<PortalToken> {
    const obstacle = whyNotRenewable(token);
    if (obstacle) throw new PortalSessionEndedError(obstacle);
    const { refreshToken } = token;
    try {
      const renewed = await requestToken(this.#clients, token, { grantType: 'refresh_token', refreshToken });
      // A sign-out or another sign-in that came meanwhile must stand.
      if (this.#tokens.get(token) === token) this.#tokens.save(renewed);
    } catch (error) {
      if (!(error instanceof SSOOIDCServiceException) || error.$fault !== 'client') throw error;
      throw new PortalSessionEndedError('The SSO session has ended. Sign in again.', { cause: error });
    }
    return this.#require(token);
  }
}

function whyNotRenewable({ refreshToken, clientSecretExpiresAt }: PortalToken): string | undefined {
  if (!refreshToken) return 'The SSO session cannot be refreshed. Sign in again.';
  if (clientSecretExpiresAt > Date.now()) return undefined;
  return 'The SSO client registration has expired, so the session cannot be refreshed. Sign in again.';
}
