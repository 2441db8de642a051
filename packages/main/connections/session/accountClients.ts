import { S3Client } from '@aws-sdk/client-s3';
import type { AwsCredentialIdentity, AwsCredentialIdentityProvider } from '@aws-sdk/types';
import type { AccountIdentity, SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { codedError } from '../../errors/codedError.ts';
import { createSharedProfileCredentialProvider } from '../aws-files/sharedProfile.ts';
import { applyCompatibleChecksumMiddleware, compatibleClientOptions } from '../compatible/client.ts';
import { normalizeCompatibleEndpoint } from '../compatible/endpoint.ts';
import { explainBareRefusals } from '../compatible/explainBareRefusals.ts';
import { askCallerIdentity } from '../identity/callerIdentity.ts';
import { keysOf } from '../identity/signingCredentials.ts';
import { endWithRequest } from '../logout/requestCalls.ts';
import type { NetworkOptions } from '../network/networkOptions.ts';
import type { NetworkSettings } from '../network/networkSettings.ts';
import type { ClientNetworkConfig } from '../network/requestHandler.ts';
import type { SavedConnections } from '../storage/savedConnections.ts';
import { AccountSource } from './accountSource.ts';
import { type ExpectedOwners, expectOwners } from './expectedOwners.ts';
import { createLastingClient, type LastingClient, type LastingWork } from './lastingRequests.ts';
import { RegionMemory } from './regionMemory.ts';
import type { SsoPortals } from './signInServices.ts';
import { type BucketListener, tellChanges } from './tellChanges.ts';

interface AccountClientsOptions {
  saved: Pick<SavedConnections, 'unlock' | 'getStoredAccount' | 'listStoredAccounts'>;
  sso: Pick<SsoPortals, 'retrieveSSOTokens' | 'refreshSSOToken' | 'getRoleCredentials'>;
  network: Pick<NetworkSettings, 'awsClientNetworkConfig' | 'networkOptionsSnapshot'>;
  onBucketChanged?: BucketListener | undefined;
}

/** A saved account with what its requests are signed with. */
export interface AccountSession {
  account: SavedAccount;
  credentials: AwsCredentialIdentity | AwsCredentialIdentityProvider;
  /** When the keys of a role expire, in milliseconds; 0 when unknown. */
  expiresAt?: number;
}

interface AwsSettings extends Pick<AccountSession, 'credentials'>, ClientNetworkConfig {
  region: string;
}

/** A side that a lasting client speaks to. The owners count at AWS only. */
export interface LastingAccount extends ExpectedOwners {
  accountId: string;
  region?: string | undefined;
}

type RoleSession = Required<Pick<AccountSession, 'expiresAt'>> & { credentials: AwsCredentialIdentity };

/** Keys and tokens are used only while they have longer than this. */
const spareTime = 5 * 60_000;

/** Acts for saved accounts, apart from the signed-in session. */
export class AccountClients {
  readonly #options: AccountClientsOptions;
  readonly #roles = new Map<string, RoleSession>();

  constructor(options: AccountClientsOptions) {
    this.#options = options;
  }

  /** Fails with a message for the user. */
  async resolveAccountSession(accountId: string): Promise<AccountSession> {
    const { saved } = this.#options;
    // Behind a locked keyring the account would seem to have no keys, and its portal no sign-in.
    await saved.unlock();
    const account = saved.getStoredAccount(accountId);
    if (!account) throw unusable('Saved source or destination profile was not found.');
    const { authMethod, accessKeyId, secretAccessKey, sessionToken } = account;
    if (authMethod === 'accessKey' && accessKeyId && secretAccessKey) {
      return { account, credentials: keysOf({ accessKeyId, secretAccessKey, sessionToken }) };
    }
    if (authMethod === 'accessKey' || authMethod === 'cli') {
      return { account, credentials: this.#sharedProfile(account) };
    }
    return { account, ...(await this.#roleSession(account)) };
  }

  /** A new client, which the caller closes. An account at AWS follows a bucket to its Region by itself. */
  async createS3ClientForAccount(accountId: string, region?: string): Promise<S3Client> {
    const { account, credentials } = await this.resolveAccountSession(accountId);
    return this.#createClient(account, region, credentials);
  }

  /** A client for work that runs for hours. The caller closes it. */
  async createLastingClient(side: LastingAccount, work: LastingWork): Promise<LastingClient> {
    const { accountId, region } = side;
    const findAccount = () => {
      const account = this.#options.saved.listStoredAccounts().find(({ id }) => id === accountId);
      if (!account) throw unusable('Saved source or destination profile was not found.');
      return account;
    };
    const noKeys = () => Promise.reject(new Error('No keys yet.'));
    const source = new AccountSource({
      findAccount,
      createClient: async () => {
        const client = await this.createS3ClientForAccount(accountId, region);
        return findAccount().endpointUrl ? client : expectOwners(client, side);
      },
      first: this.#createClient(findAccount(), region, noKeys),
    });
    return createLastingClient(source, work);
  }

  /** What another thread has to know to reach the account's servers; nothing when that is as usual. */
  networkOptionsFor(accountId: string): NetworkOptions | undefined {
    const { endpointUrl, profileName } = this.#options.saved.getStoredAccount(accountId) ?? {};
    return this.#options.network.networkOptionsSnapshot({ endpoint: endpointUrl, profileName });
  }

  /** The origin of the endpoint that an account is saved with, or "aws". */
  endpointOf(accountId: string): string {
    const { endpointUrl, forcePathStyle } = this.#options.saved.getStoredAccount(accountId) ?? {};
    return endpointUrl ? normalizeCompatibleEndpoint(endpointUrl, forcePathStyle).endpoint : 'aws';
  }

  /** Asks AWS who the account is. */
  async getAccountIdentity(
    accountId: string,
    region?: string,
    options?: { abortSignal?: AbortSignal },
  ): Promise<AccountIdentity> {
    const settings = await this.awsSettingsFor(accountId, region);
    if (!settings) return {};
    const { Account, Arn, UserId } = await askCallerIdentity(settings, options);
    return { awsAccountId: Account, arn: Arn, userId: UserId };
  }

  /** For a client of any AWS service. Nothing for an S3-compatible account, whose keys AWS must never see. */
  async awsSettingsFor(accountId: string, region?: string): Promise<AwsSettings | undefined> {
    const { account, credentials } = await this.resolveAccountSession(accountId);
    if (account.endpointUrl) return undefined;
    return {
      region: regionFor(account, region),
      credentials,
      ...this.#options.network.awsClientNetworkConfig({ profileName: account.profileName }),
    };
  }

  /** Forgets the keys of roles that were fetched for accounts. */
  clearAccountClientCaches(): void {
    this.#roles.clear();
  }

  #createClient(
    account: Omit<SavedAccount, 'secretAccessKey'>,
    region: string | undefined,
    credentials: AccountSession['credentials'],
  ): S3Client {
    const { endpointUrl, forcePathStyle, profileName } = account;
    const endpoint = endpointUrl ? normalizeCompatibleEndpoint(endpointUrl, forcePathStyle) : null;
    const client = new S3Client({
      region: regionFor(account, region),
      credentials,
      ...compatibleClientOptions(endpoint),
      ...this.#options.network.awsClientNetworkConfig({ endpoint: endpointUrl, profileName }),
    });
    if (!endpoint) new RegionMemory().guide(client);
    const { onBucketChanged } = this.#options;
    if (onBucketChanged && !endpoint) tellChanges(client, onBucketChanged);
    return endWithRequest(explainBareRefusals(applyCompatibleChecksumMiddleware(client, endpoint)));
  }

  #sharedProfile(account: SavedAccount): AwsCredentialIdentityProvider {
    const profileName = account.profileName?.trim();
    // An account with keys of its own has lost the secret one, or the keyring stayed locked.
    if (!profileName && account.accessKeyId)
      throw new Error('Saved account credentials are unavailable. Please authenticate again.');
    if (!profileName) throw unusable(`Saved profile ${quotedName(account)} has no AWS CLI profile name.`);
    const clientConfig = this.#options.network.awsClientNetworkConfig({ profileName });
    return createSharedProfileCredentialProvider(profileName, { clientConfig });
  }

  async #roleSession(account: SavedAccount): Promise<RoleSession> {
    const [startUrl, ssoRegion, awsAccountId, roleName] = [
      account.ssoStartUrl,
      account.ssoRegion,
      account.ssoAccountId,
      account.ssoRoleName,
    ].map((text) => text?.trim());
    if (!startUrl || !ssoRegion || !awsAccountId || !roleName) {
      throw unusable(
        `Saved SSO profile ${quotedName(account)} is missing portal, account, or role metadata.`,
      );
    }
    const { sso } = this.#options;
    let token = sso.retrieveSSOTokens(startUrl, ssoRegion);
    // Asked before the keys at hand: who has signed out of the portal does not go on with them.
    if (!token?.accessToken) {
      throw new Error(`Sign in to the SSO portal for ${quotedName(account)} before starting this transfer.`);
    }
    const key = [startUrl, ssoRegion, awsAccountId, roleName].join('|');
    const known = this.#roles.get(key);
    if (known && lasts(known.expiresAt)) return known;
    if (!lasts(token.expiresAt)) token = await sso.refreshSSOToken(startUrl, ssoRegion);
    const { expiration, ...credentials } = await sso.getRoleCredentials(
      token.accessToken,
      awsAccountId,
      roleName,
      token.region,
    );
    const session = {
      credentials: { ...credentials, ...(expiration && { expiration: new Date(expiration) }) },
      expiresAt: expiration,
    };
    this.#roles.set(key, session);
    return session;
  }
}

/** Where no sign-in helps. */
const unusable = (message: string) => codedError('UnusableAccount', message);

function lasts(expiresAt: number): boolean {
  return expiresAt - Date.now() > spareTime;
}

function regionFor(account: SavedAccount, region?: string): string {
  return region?.trim() || account.region || 'us-east-1';
}

function quotedName({ label, id }: SavedAccount): string {
  return `“${label || id}”`;
}
