import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import {
  BackgroundWork,
  createSessionLogout,
  emptySession,
  type NetworkOptions,
  requestsUnderWay,
  S3ClientManager,
  type Session,
  SessionOperationBarrier,
  type WriteListener,
} from '../connections/index.ts';

interface TestKeys {
  accessKeyId: string;
  secretAccessKey: string;
}

/** For tests: a session and what answers the window's requests in it. */
export class TestSession implements Disposable {
  readonly session: Session = emptySession();
  readonly registry = new RequestRegistry();
  readonly barrier = new SessionOperationBarrier();
  readonly work = new BackgroundWork();
  /** What was pushed to the window. */
  readonly events: unknown[][] = [];
  readonly window = { page: { send: (...event: unknown[]) => void this.events.push(event) } };
  readonly network = {
    awsClientNetworkConfig: () => ({}),
    networkOptionsSnapshot: (): NetworkOptions | undefined => undefined,
    setActiveNetworkProfile() {},
  };
  readonly cliLogins = {
    createCliCredentialProvider: () => () => Promise.reject(new Error('No login of the AWS CLI.')),
    getActiveCliProfile: () => undefined,
  };
  readonly clients = new S3ClientManager({
    network: this.network,
    cli: this.cliLogins,
    getMainWindow: () => this.window,
    writes: {
      isListening: () => this.writes?.isListening() ?? false,
      onWritten: (...written) => this.writes?.onWritten(...written),
    },
  });
  /** Hears of what is written, if anybody wants to. */
  writes: WriteListener | undefined;
  /** What local records call who is signed in. */
  accountName = 'work';
  #owner: Owner | undefined;

  /** Signs in, to AWS as the environment names it or to a compatible server. */
  constructor(keys: TestKeys, endpoint?: string) {
    this.barrier.install(this.registry, (channel) => this.work.isAwaitedBy(channel));
    this.work.register(requestsUnderWay(this.barrier, () => true));
    this.signIn(keys, endpoint);
  }

  readonly identity = {
    currentOwner: () => this.#owner,
    getIdentity: () => (this.#owner ? { key: this.#owner.identity, label: this.accountName } : null),
    accountIdentifiers: () => (this.#owner ? [this.accountName] : []),
  };

  /** Takes the place of the sign-in before, under the name of its key. */
  signIn(keys: TestKeys, endpoint?: string): void {
    this.clients.reset();
    this.#owner = { identity: keys.accessKeyId, endpoint: endpoint ?? 'aws', profileName: 'work' };
    this.clients.setEndpointConfig(endpoint);
    this.renew(keys);
  }

  /** Puts other keys of the same sign-in in place. */
  renew(keys: TestKeys): void {
    const region = 'us-east-1';
    const currentCredentials = { ...keys, region };
    this.clients.setCredentials(currentCredentials, 'accessKey', 'work');
    this.clients.setCurrentRegion(region);
    Object.assign(this.session, {
      currentCredentials,
      currentProfileName: 'work',
      currentRegion: region,
      activeAuthMode: 'accessKey',
      s3: this.clients.getClient(),
    });
    this.work.onIdentityChanged(keys.accessKeyId);
  }

  /** Signs out as users do, which first ends what runs. */
  readonly logOut = createSessionLogout({
    barrier: this.barrier,
    stopWork: () => this.work.stop(),
    verifyStopped: () => this.work.verifyStopped(),
    clearAwsSession: () => this.signOut(),
    clearAccount() {},
    publish() {},
  });

  signOut(): void {
    this.#owner = undefined;
    Object.assign(this.session, emptySession());
    this.clients.reset();
    this.work.onIdentityChanged(null);
  }

  [Symbol.dispose](): void {
    this.clients.reset();
  }
}
