import { rmSync } from 'node:fs';
import type { AwsCredentialIdentity, AwsCredentialIdentityProvider } from '@aws-sdk/types';
import { connectionEvents } from '@corvane/bridge/connections/requests.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import type { AwsCli } from '../../code-runner/index.ts';
import type {
  CliLogins,
  CliSessionIdentity,
  IsolatedAwsPaths,
  NetworkSettings,
} from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import { checkAwsRegion } from './awsRegion.ts';
import { BrowserLogins } from './browserLogins.ts';
import { CliIdentities } from './cliIdentities.ts';
import { exportCliCredentials } from './exportCredentials.ts';
import { type ClientSettings, CliIdentityChangedError, verifyRenewedCliIdentity } from './identityCheck.ts';
import { reuseKeys } from './reuseKeys.ts';
import { cliEnvironment, isolatedAwsPaths, removeLogin } from './sandbox.ts';

interface AwsCliLoginsOptions {
  shell: Pick<Shell, 'settings' | 'userDataFolder'>;
  awsCli: AwsCli;
  network: Pick<NetworkSettings, 'awsClientNetworkConfig'>;
  getMainWindow(): Pick<ShellWindow, 'page'> | null;
  env?: NodeJS.ProcessEnv;
}

/** The logins through the AWS CLI, one for each profile. The one without a name is that of earlier versions. */
export class AwsCliLogins implements CliLogins {
  readonly browser = new BrowserLogins();
  readonly identities: CliIdentities;
  readonly #options: AwsCliLoginsOptions;
  readonly #env: NodeJS.ProcessEnv;
  readonly #renewals = new Map<string, Promise<AwsCredentialIdentity>>();
  #activeProfile = '';

  constructor(options: AwsCliLoginsOptions) {
    this.#options = options;
    this.#env = options.env ?? process.env;
    this.identities = new CliIdentities(() => options.shell.settings('cli-identity-baselines'));
  }

  createCliCredentialProvider(
    region?: string,
    profileName = this.#activeProfile,
  ): AwsCredentialIdentityProvider {
    if (region) checkAwsRegion(region);
    const provider = reuseKeys(
      () => this.#renewKeys(profileName, region || this.regionOf(profileName)),
      () => this.identities.get(profileName)?.capturedAt,
    );
    return async () => {
      this.identities.refuseChanged(profileName);
      return provider();
    };
  }

  getActiveCliProfile(): string | undefined {
    return this.#activeProfile || undefined;
  }

  /** From now on the session signs with this login. */
  setActiveCliProfile(profileName: string): void {
    this.#activeProfile = profileName;
  }

  /** Runs `aws login` and settles with the address to sign in at, if it names one. */
  startLogin(profileName: string, region: string): Promise<string | undefined> {
    return this.browser.start(profileName, region, async () => {
      // The one that the user has seen checked may be gone by now.
      const { path } = await this.#options.awsCli.resolveAwsCli(true);
      return { program: path, env: this.#environment(profileName, region) };
    });
  }

  /** The keys that the AWS CLI has for the login, whoever they belong to. */
  async exportKeys(profileName: string, region: string): Promise<AwsCredentialIdentity> {
    const { path } = await this.#options.awsCli.resolveAwsCli();
    return exportCliCredentials(path, this.#environment(profileName, region));
  }

  /** The Region of a browser login, or else of the surroundings. */
  regionOf(profileName: string): string {
    const { AWS_REGION, AWS_DEFAULT_REGION } = this.#env;
    return this.browser.get(profileName)?.region || AWS_REGION || AWS_DEFAULT_REGION || 'us-east-1';
  }

  /** How AWS is reached with the login. */
  clientSettings(profileName: string): ClientSettings {
    return this.#options.network.awsClientNetworkConfig({ profileName });
  }

  /** Makes the profile sign in again, and tells the window. */
  reportCliIdentityChanged({ profileName, reason }: { profileName: string; reason: string }): void {
    this.identities.requireLogin(profileName, reason);
    const { page } = this.#options.getMainWindow() ?? {};
    push(page, connectionEvents.onInvalidCredentials, { authMode: 'cli', reason });
  }

  getCliSessionIdentity(profileName: string): CliSessionIdentity | undefined {
    return this.identities.get(profileName);
  }

  getIsolatedAwsPaths(profileName = this.#activeProfile): IsolatedAwsPaths {
    return isolatedAwsPaths(this.#options.shell.userDataFolder, profileName);
  }

  getAwsCliPath(): string {
    return this.#options.awsCli.getAwsCliPath();
  }

  /** Removes the login of the session. */
  signOut(): void {
    removeLogin(this.getIsolatedAwsPaths());
  }

  /** The profile is gone, and its login with it. */
  clearCliSessionIdentity(profileName: string): void {
    this.identities.forget(profileName);
    this.browser.forget(profileName);
    removeLogin(this.getIsolatedAwsPaths(profileName));
  }

  clearAllCliSessionIdentities(): void {
    this.identities.forgetAll();
    this.browser.forget();
    rmSync(this.getIsolatedAwsPaths('').dir, { recursive: true, force: true });
  }

  #environment(profileName: string, region: string): NodeJS.ProcessEnv {
    return cliEnvironment(this.#env, this.getIsolatedAwsPaths(profileName), region);
  }

  /** Clients that need keys at the same time share one run, as the AWS CLI may renew the login in it. */
  #renewKeys(profileName: string, region: string): Promise<AwsCredentialIdentity> {
    let renewal = this.#renewals.get(profileName);
    if (!renewal) {
      renewal = this.#renew(profileName, region).finally(() => this.#renewals.delete(profileName));
      this.#renewals.set(profileName, renewal);
    }
    return renewal;
  }

  async #renew(profileName: string, region: string): Promise<AwsCredentialIdentity> {
    const signedIn = this.identities.get(profileName);
    const keys = await this.exportKeys(profileName, region);
    const settings = this.clientSettings(profileName);
    const check =
      signedIn && signedIn.accessKeyId !== keys.accessKeyId
        ? await verifyRenewedCliIdentity(signedIn, keys, region, settings)
        : undefined;
    // After a new sign-in meanwhile, these may be the keys of the one before.
    if (this.identities.get(profileName)?.capturedAt !== signedIn?.capturedAt)
      return this.#renew(profileName, region);
    if (check?.changed) {
      const { reason } = check;
      // Somebody else may have just signed in here on purpose; then the session is about to follow.
      if (this.browser.get(profileName)?.state !== 'signed-in')
        this.reportCliIdentityChanged({ profileName, reason });
      throw new CliIdentityChangedError(reason);
    }
    this.identities.recordKey(profileName, keys.accessKeyId);
    return keys;
  }
}
