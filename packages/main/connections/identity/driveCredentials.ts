import type { AwsCredentialIdentityProvider } from '@aws-sdk/types';
import type { S3ClientManager } from '../session/s3ClientManager.ts';
import type { Session } from '../session/session.ts';
import type { CliLogins } from '../session/signInServices.ts';
import {
  faultOfCliCredentials,
  isCliManagedPlaceholder,
  keysOf,
  type SigningKeys,
} from './signingCredentials.ts';

/** Keys that a mounted drive signs with until they expire, at a time in milliseconds. */
export type DriveKeys = SigningKeys & { expiresAt?: number };

interface DriveCredentialsOptions {
  session: Session;
  clients: Pick<S3ClientManager, 'getCredentialsExpiresAt'>;
  cli: Pick<CliLogins, 'createCliCredentialProvider' | 'getActiveCliProfile'>;
}

/** Hands the keys of the session to mounted drives, which sign on their own and ask again and again. */
export class DriveCredentials {
  readonly #options: DriveCredentialsOptions;
  /** Gets keys from the AWS CLI and remembers them, so that the CLI runs only to renew them. */
  #cliProvider: { key: string; provider: AwsCredentialIdentityProvider } | null = null;

  constructor(options: DriveCredentialsOptions) {
    this.#options = options;
  }

  /** The message of a refusal is for the user. */
  async resolveVirtualDriveCredentials(): Promise<DriveKeys> {
    const { session, clients } = this.#options;
    const { activeAuthMode: authMode, currentCredentials: credentials } = session;
    if (authMode === 'cli' || isCliManagedPlaceholder(credentials)) return await this.#cliKeys();
    if (!credentials) throw new Error('Sign in to Corvane to use this drive.');
    const expiresAt = clients.getCredentialsExpiresAt();
    if (expiresAt && expiresAt <= Date.now()) {
      const what = authMode === 'sso' ? 'Your SSO session has' : 'These temporary keys have';
      throw new Error(`${what} expired. Sign in again in Corvane to keep this drive working.`);
    }
    return { ...keysOf(credentials), ...(expiresAt && { expiresAt }) };
  }

  async #cliKeys(): Promise<DriveKeys> {
    const { session, cli } = this.#options;
    const region = session.currentRegion || 'us-east-1';
    const key = `${cli.getActiveCliProfile() ?? ''}|${region}`;
    if (this.#cliProvider?.key !== key) {
      this.#cliProvider = { key, provider: cli.createCliCredentialProvider(region) };
    }
    const resolved = await this.#cliProvider.provider();
    const fault = faultOfCliCredentials(resolved);
    if (fault) throw new Error(`${fault} Reauthenticate this profile in Corvane.`);
    const { expiration } = resolved;
    return { ...keysOf(resolved), ...(expiration && { expiresAt: expiration.getTime() }) };
  }
}
