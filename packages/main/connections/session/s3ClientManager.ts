import { HeadBucketCommand, S3Client } from '@aws-sdk/client-s3';
import type { AwsCredentialIdentity, AwsCredentialIdentityProvider } from '@aws-sdk/types';
import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { connectionEvents } from '@corvane/bridge/connections/requests.ts';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import type { EventDeclaration } from '@corvane/bridge/declare.ts';
import type { AwsSessionStatus } from '@corvane/bridge/sign-in/identityCenter.ts';
import type { Page } from '@corvane/shell';
import { codedError } from '../../errors/codedError.ts';
import { push } from '../../requests/bridge.ts';
import { applyCompatibleChecksumMiddleware, compatibleClientOptions } from '../compatible/client.ts';
import { normalizeCompatibleEndpoint, normalizeCompatibleRegion } from '../compatible/endpoint.ts';
import { explainBareRefusals } from '../compatible/explainBareRefusals.ts';
import { keysOf } from '../identity/signingCredentials.ts';
import { endWithRequest } from '../logout/requestCalls.ts';
import type { NetworkSettings } from '../network/networkSettings.ts';
import type { ClientNetworkConfig } from '../network/requestHandler.ts';
import { isAwsRegionName } from './awsRegionName.ts';
import type { AwsClient } from './closeWhenIdle.ts';
import { CredentialRefresh } from './credentialRefresh.ts';
import { refuseEmptyKeys } from './emptyKeys.ts';
import { RegionalClients } from './regionalClients.ts';
import { RegionMemory } from './regionMemory.ts';
import { attachRequesterPaysMiddleware } from './requesterPays.ts';
import type { SessionCredentials } from './session.ts';
import type { CliLogins } from './signInServices.ts';
import { type BucketListener, tellChanges } from './tellChanges.ts';
import { type WriteListener, watchWrites } from './watchWrites.ts';

interface S3ClientManagerOptions {
  network: Pick<NetworkSettings, 'awsClientNetworkConfig' | 'setActiveNetworkProfile'>;
  cli: Pick<CliLogins, 'createCliCredentialProvider'>;
  /** The window that hears of a new Region and of credentials that run out. */
  getMainWindow: () => { page: Pick<Page, 'send'> } | null;
  onBucketChanged?: BucketListener | undefined;
  writes?: WriteListener | undefined;
}

/** What most features need of the session: its client. */
export type SessionClients = Pick<S3ClientManager, 'getClient'>;

interface ServiceClientSettings extends ClientNetworkConfig {
  region: string;
  credentials: AwsCredentialIdentity | AwsCredentialIdentityProvider;
}

/** The shared client of an AWS service for a Region. Take it anew for each task, and do not close it. */
export type GetServiceClient<Client> = (region: string) => Promise<Client>;

/** A sign-in. Another one has another object, even with the same content. */
interface SessionRecord {
  /** None when signed out, and with an AWS CLI login, which hands out its keys itself. */
  credentials: SessionCredentials | null;
  authMode: AuthMode | null;
  profileName: string | null;
}

const signedOut = (): SessionRecord => ({ credentials: null, authMode: null, profileName: null });

/** Hands out the clients of the signed-in session, for S3 and other AWS services, and keeps what they are built from. */
export class S3ClientManager {
  readonly #options: S3ClientManagerOptions;
  readonly #clients = new RegionalClients((region) => this.createS3Client(region));
  readonly #requesterPaysBuckets = new Set<string>();
  readonly #refresh = new CredentialRefresh((reason) => this.notifyCredentialsExpiring(reason));
  /** Those of other AWS services. */
  readonly #serviceClients: RegionalClients<AwsClient>[] = [];
  #state = signedOut();
  /** What one sign-in knows of Regions: late answers to an earlier one tell this one nothing. */
  #regions = new RegionMemory();
  #currentRegion: string | null = null;
  #endpointConfig: EndpointConfig | null = null;
  /** In milliseconds; 0 when unknown or never. */
  #credentialsExpiresAt = 0;

  constructor(options: S3ClientManagerOptions) {
    this.#options = options;
  }

  readonly getCloudWatchClient = this.serviceClients(
    'CloudWatch',
    async () => (await import('@aws-sdk/client-cloudwatch')).CloudWatchClient,
  );

  /** Installs a sign-in, or renewed credentials of the same one. An AWS CLI login has none. */
  setCredentials(
    credentials: SessionCredentials | null,
    authMode: AuthMode,
    profileName: string | null,
    expiresAt?: number,
  ): void {
    if (authMode !== this.#state.authMode || profileName !== this.#state.profileName) {
      this.#refresh.renew = null;
    }
    this.#state = { credentials, authMode, profileName };
    this.#options.network.setActiveNetworkProfile(profileName);
    this.#credentialsExpiresAt = expiresAt ?? 0;
    this.clearClients();
    this.startRefreshTimer();
  }

  getCredentials(): SessionCredentials | null {
    return this.#state.credentials;
  }

  /** In milliseconds; 0 when unknown or never. */
  getCredentialsExpiresAt(): number {
    return this.#credentialsExpiresAt;
  }

  /** How to renew the credentials before they expire. It should put them in place with `setCredentials`. */
  setRefreshCallback(renew: () => Promise<void>): void {
    this.#refresh.renew = renew;
  }

  /** Renews credentials that have expired, for example while the computer slept, if their sign-in can do so. */
  async renewExpired(): Promise<void> {
    const hasExpired = this.#credentialsExpiresAt > 0 && Date.now() >= this.#credentialsExpiresAt;
    if (hasExpired) await this.#refresh.renewNow();
  }

  startRefreshTimer(): void {
    this.#refresh.stop();
    if (this.#state.authMode === 'cli' || this.#credentialsExpiresAt === 0) return;
    this.#refresh.start(this.#credentialsExpiresAt);
  }

  stopRefreshTimer(): void {
    this.#refresh.stop();
  }

  notifyCredentialsExpiring(reason: string): void {
    const { authMode } = this.#state;
    this.#push(connectionEvents.onInvalidCredentials, { authMode, reason, expiring: true });
  }

  /** The session with its expiry; nothing when it was replaced while an AWS CLI login was asked for it. */
  async getSessionStatus(): Promise<AwsSessionStatus | null> {
    const state = this.#state;
    if (state.authMode === 'cli') {
      const expiresAt = await this.#cliExpiry();
      if (state !== this.#state) return null;
      this.#credentialsExpiresAt = expiresAt;
    }
    return {
      authMethod: state.authMode,
      profileName: state.profileName,
      ...(this.#currentRegion && { region: this.#currentRegion }),
      ...(this.#endpointConfig && { endpoint: this.#endpointConfig }),
      ...(this.#credentialsExpiresAt && { expiresAt: this.#credentialsExpiresAt }),
    };
  }

  getAuthMode(): AuthMode | null {
    return this.#state.authMode;
  }

  setAuthMode(authMode: AuthMode | null): void {
    if (authMode === this.#state.authMode) return;
    this.#state.authMode = authMode;
    this.clearClients();
  }

  getProfileName(): string | null {
    return this.#state.profileName;
  }

  setProfileName(profileName: string | null): void {
    this.#state.profileName = profileName;
    this.#options.network.setActiveNetworkProfile(profileName);
  }

  /** The Region of later calls that name none. A name that cannot be one is ignored. */
  setCurrentRegion(region: string | null): void {
    if (region && this.#endpointConfig) {
      try {
        this.#currentRegion = normalizeCompatibleRegion(region);
      } catch {
        console.warn(`[S3ClientManager] Ignoring invalid compatible region: ${region}`);
      }
    } else if (region && region !== 'auto' && !isAwsRegionName(region)) {
      console.warn(`[S3ClientManager] Ignoring invalid region format: ${region}`);
    } else {
      this.#currentRegion = region;
    }
  }

  getCurrentRegion(): string | null {
    return this.#currentRegion;
  }

  /** Moves the session to the Region of the bucket that the user looks at. The window hears of it. */
  followBucket(bucketName: string): void {
    const region = this.#regions.get(bucketName);
    if (!region || region === this.#currentRegion) return;
    this.#currentRegion = region;
    this.#push(connectionEvents.onRegionUpdated, region);
  }

  /** Takes up where AWS has a bucket, as who works with clients of their own has found out. */
  noteRegion(bucketName: string, region: string): void {
    this.#regions.note(bucketName, region);
  }

  /** Where a bucket is, as far as AWS has told yet: otherwise the Region where it is looked for first. */
  regionOf(bucketName: string): string {
    return this.#regions.get(bucketName) ?? this.#currentRegion ?? 'us-east-1';
  }

  /** Where a bucket is. Asks AWS when it has not told yet, and guesses as `regionOf` does when it does not tell. */
  async findRegionOf(bucketName: string): Promise<string> {
    const first = this.regionOf(bucketName);
    return await this.locateBucket(bucketName).catch(() => first);
  }

  /** Where a bucket is. Asks AWS when it has not told yet, and fails when it does not tell. A compatible server has one Region. */
  async locateBucket(bucketName: string): Promise<string> {
    const [regions, first] = [this.#regions, this.regionOf(bucketName)];
    if (this.#endpointConfig || regions.get(bucketName)) return first;
    try {
      await this.getClient().send(new HeadBucketCommand({ Bucket: bucketName }));
    } catch (error) {
      // A refusal tells it as well.
      if (!regions.get(bucketName)) throw error;
    }
    return regions.get(bucketName) ?? first;
  }

  /**
   * The endpoint of the session's compatible server; AWS without one, with what is known of its buckets' Regions. Refuses an
   * endpoint that breaks the rules.
   */
  setEndpointConfig(endpoint?: string | null, forcePathStyle = true, regions = new RegionMemory()): void {
    this.#endpointConfig = endpoint ? normalizeCompatibleEndpoint(endpoint, forcePathStyle) : null;
    this.#regions = regions;
    this.clearClients();
  }

  getEndpointConfig(): EndpointConfig | null {
    return this.#endpointConfig;
  }

  /** Remembers until the sign-out whether the user pays for requests to a bucket of someone else. */
  setRequesterPaysAccepted(bucket: string, accepted: boolean): void {
    if (accepted) this.#requesterPaysBuckets.add(bucket);
    else this.#requesterPaysBuckets.delete(bucket);
  }

  isRequesterPaysAccepted(bucket: string): boolean {
    return this.#requesterPaysBuckets.has(bucket);
  }

  /**
   * The shared client of a Region, or of the current one. Whatever it is asked of a bucket goes to the bucket's own
   * Region. Take it anew for each task, and do not close it.
   */
  getClient(region?: string | null): S3Client {
    const effective = region || this.#currentRegion;
    if (!effective) throw codedError('NotLoggedIn', 'No region specified and no current region set.');
    if (this.#credentialsExpiresAt > 0 && Date.now() >= this.#credentialsExpiresAt) {
      this.clearClients();
      if (this.#state.authMode !== 'cli') {
        throw codedError('CredentialsExpired', 'AWS credentials have expired. Please re-authenticate.');
      }
      // A new client of an AWS CLI login asks it for new keys, and again whenever these expire.
      this.#credentialsExpiresAt = 0;
    }
    return this.#clients.get(effective);
  }

  /**
   * The clients of another AWS service, for sessions at AWS alone. `load` brings their class when the first is needed: most take
   * long to load, and are of no use to the start of the program.
   */
  serviceClients<Client extends AwsClient>(
    service: string,
    load: () => Promise<new (settings: ServiceClientSettings) => Client>,
  ): GetServiceClient<Client> {
    let Client: Awaited<ReturnType<typeof load>>;
    const clients = new RegionalClients((region) =>
      endWithRequest(
        new Client({
          region,
          credentials: this.#clientCredentials(region, service),
          ...this.#options.network.awsClientNetworkConfig({ profileName: this.#state.profileName }),
        }),
      ),
    );
    this.#serviceClients.push(clients);
    return async (region) => {
      Client = await load();
      if (this.#endpointConfig) {
        throw codedError('UNSUPPORTED_ENDPOINT', `${service} is not available on S3-compatible endpoints.`);
      }
      return clients.get(region);
    };
  }

  /** A client of the session that is the caller's own, to close as well. */
  createS3Client(region: string): S3Client {
    const client = new S3Client({
      region,
      credentials: this.#clientCredentials(region, 'S3'),
      ...compatibleClientOptions(this.#endpointConfig),
      ...this.#options.network.awsClientNetworkConfig({
        endpoint: this.#endpointConfig?.endpoint,
        profileName: this.#state.profileName,
      }),
    });
    refuseEmptyKeys(client);
    attachRequesterPaysMiddleware(client, this.#requesterPaysBuckets);
    // Servers other than AWS have one Region.
    if (!this.#endpointConfig) this.#regions.guide(client);
    const { onBucketChanged, writes } = this.#options;
    if (onBucketChanged && !this.#endpointConfig) tellChanges(client, onBucketChanged);
    if (writes) watchWrites(client, writes);
    return endWithRequest(
      explainBareRefusals(applyCompatibleChecksumMiddleware(client, this.#endpointConfig)),
    );
  }

  /** Lets later calls get new clients, built from what holds then. Requests under way are not disturbed. */
  clearClients(): void {
    this.#clients.clear();
    for (const clients of this.#serviceClients) clients.clear();
  }

  /** Forgets the session and everything that the user has decided in it. */
  reset(): void {
    this.clearClients();
    this.#refresh.stop();
    this.#refresh.renew = null;
    this.#state = signedOut();
    this.#options.network.setActiveNetworkProfile(null);
    this.#currentRegion = null;
    this.#endpointConfig = null;
    this.#regions = new RegionMemory();
    this.#requesterPaysBuckets.clear();
    this.#credentialsExpiresAt = 0;
  }

  #clientCredentials(region: string, service: string): AwsCredentialIdentity | AwsCredentialIdentityProvider {
    const { authMode, credentials } = this.#state;
    if (authMode === 'cli') return this.#options.cli.createCliCredentialProvider(region);
    if (!credentials) throw codedError('NotLoggedIn', `${service} client not initialised — no credentials.`);
    return keysOf(credentials);
  }

  /** When the keys of the AWS CLI login expire: now when it hands out none, 0 when it does not say. */
  async #cliExpiry(): Promise<number> {
    try {
      const { expiration } = await this.getClient().config.credentials();
      return expiration?.getTime() ?? 0;
    } catch {
      return Date.now();
    }
  }

  #push<Payload>(event: EventDeclaration<Payload>, payload: NoInfer<Payload>): void {
    push(this.#options.getMainWindow()?.page, event, payload);
  }
}
