import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { BackgroundWork } from '../logout/backgroundWork.ts';
import type { NetworkSettings } from '../network/networkSettings.ts';
import type { S3ClientManager } from '../session/s3ClientManager.ts';
import type { Session } from '../session/session.ts';
import type { CliLogins, CliSessionIdentity } from '../session/signInServices.ts';
import { computeAccountIdentifier, formerAccountIdentifier } from './accountIdentifier.ts';
import { editInPlaceIdentityFingerprint, type IdentityParts } from './editInPlaceIdentity.ts';
import type { SignedInPrincipal } from './principal.ts';
import { keysOf } from './signingCredentials.ts';
import type { WorkerCredentials } from './workerCredentials.ts';

export interface SignedInIdentityOptions {
  session: Session;
  clients: Pick<S3ClientManager, 'getEndpointConfig'>;
  network: Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  cli: Pick<
    CliLogins,
    'getActiveCliProfile' | 'getCliSessionIdentity' | 'getIsolatedAwsPaths' | 'getAwsCliPath'
  >;
  principal: Pick<SignedInPrincipal, 'signedInPrincipal'>;
  work: Pick<BackgroundWork, 'updateCredentials' | 'onIdentityChanged'>;
}

/** Knows who is signed in, and tells those who work for this identity alone. */
export class SignedInIdentity {
  readonly #options: SignedInIdentityOptions;

  constructor(options: SignedInIdentityOptions) {
    this.#options = options;
  }

  /** The fingerprint of the signed-in identity; null when nobody is. Renewed keys do not change it. */
  currentEditInPlaceIdentity(): string | null {
    const parts = this.#parts();
    return parts && editInPlaceIdentityFingerprint(parts);
  }

  /**
   * What local records call the signed-in account: new ones by the first name, and some of earlier versions by another.
   * Empty when nobody is signed in.
   */
  accountIdentifiers(): string[] {
    const parts = this.#parts();
    const names = parts && [computeAccountIdentifier(parts), formerAccountIdentifier(parts.accessKeyId)];
    return [...new Set(names)].filter((name) => name !== undefined);
  }

  /** Whose work begins now; nobody's when nobody is signed in. */
  currentOwner(): Owner | undefined {
    const identity = this.currentEditInPlaceIdentity();
    if (identity === null) return undefined;
    return { identity, endpoint: this.#endpoint, profileName: this.#options.session.currentProfileName };
  }

  /** The signed-in identity with a name for the user. */
  getIdentity(): { key: string; label: string } | null {
    const key = this.currentEditInPlaceIdentity();
    return key === null ? null : { key, label: this.#label() };
  }

  /** Hands the session, or that there is none, to all who keep a copy of it or work for one identity. */
  syncCredentialsToWorker(): void {
    this.#options.work.updateCredentials(this.#workerCredentials());
    this.notifyEditInPlaceIdentity();
  }

  notifyEditInPlaceIdentity(): void {
    this.#options.work.onIdentityChanged(this.currentEditInPlaceIdentity());
  }

  #parts(): IdentityParts | null {
    const { session, principal } = this.#options;
    const { activeAuthMode: authMode, currentCredentials: credentials } = session;
    if (!authMode || (!credentials && authMode !== 'cli')) return null;
    return {
      authMode,
      profile: session.currentProfileName,
      endpoint: this.#endpoint,
      accessKeyId: credentials?.accessKeyId,
      principal: this.#cliIdentity() ?? principal.signedInPrincipal(authMode),
    };
  }

  get #endpoint(): string {
    return this.#options.clients.getEndpointConfig()?.endpoint ?? 'aws';
  }

  #label(): string {
    const { activeAuthMode, currentCredentials, currentProfileName } = this.#options.session;
    if (currentProfileName) return currentProfileName;
    if (activeAuthMode === 'accessKey') return `access key …${currentCredentials?.accessKeyId.slice(-4)}`;
    return activeAuthMode === 'sso' ? 'your SSO session' : 'your AWS CLI login';
  }

  #workerCredentials(): WorkerCredentials {
    const { session, clients, network } = this.#options;
    const { activeAuthMode: authMode, currentCredentials, currentProfileName: profileName } = session;
    const endpointConfig = clients.getEndpointConfig();
    const networkOptions = network.networkOptionsSnapshot({
      endpoint: endpointConfig?.endpoint,
      profileName,
    });
    return {
      credentials: currentCredentials && authMode !== 'cli' ? keysOf(currentCredentials) : null,
      authMode,
      ...(authMode === 'cli' && this.#cliLogin()),
      ...(endpointConfig && { endpointConfig }),
      ...(networkOptions && { networkOptions }),
      editIdentity: this.currentEditInPlaceIdentity(),
    };
  }

  #cliLogin(): Pick<WorkerCredentials, 'cliPaths' | 'cliIdentity'> {
    const { cli } = this.#options;
    const { configPath, credentialsPath } = cli.getIsolatedAwsPaths();
    const identity = this.#cliIdentity();
    return {
      cliPaths: { awsCliPath: cli.getAwsCliPath(), configPath, credentialsPath },
      ...(identity && { cliIdentity: { profileName: cli.getActiveCliProfile() ?? '', ...identity } }),
    };
  }

  /** Whom the AWS CLI login of the session belonged to when the user signed in. */
  #cliIdentity(): CliSessionIdentity | undefined {
    const { session, cli } = this.#options;
    if (session.activeAuthMode !== 'cli') return undefined;
    return cli.getCliSessionIdentity(cli.getActiveCliProfile() ?? '');
  }
}
