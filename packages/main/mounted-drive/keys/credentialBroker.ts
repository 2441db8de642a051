import { randomBytes } from 'node:crypto';
import { Worker } from 'node:worker_threads';
import type { DriveKeys } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { nullDevice } from '../rclone/environment.ts';
import type { FromKeyServer, ToKeyServer } from './messages.ts';

interface BrokerOptions {
  /** Who is signed in; null when nobody is. */
  currentIdentity(): string | null;
  /** The keys of who is signed in. The message of a refusal is for the user. */
  resolveKeys(): Promise<DriveKeys>;
  /** In milliseconds. */
  refreshInterval?: number;
}

/** The right of one rclone to ask for keys, until it is released. */
export interface CredentialLease {
  /** For the environment of that rclone. It holds no key. */
  env: Record<string, string>;
  /** Why there are no new keys, for the user. */
  readonly lastError: string | null;
  release(): void;
}

interface Lease {
  identity: string;
  label: string;
  lastError: string | null;
}

interface KeyServer {
  worker: Worker;
  port: Promise<number>;
}

type Session = Pick<Extract<ToKeyServer, { kind: 'keys' }>, 'keys' | 'error'>;

/**
 * Lends keys to rclone for as long as it runs. Each lease gets those of who was signed in when it was taken: after a switch to
 * another account the last ones go on until they expire, and nobody else's take their place.
 */
export class CredentialBroker {
  readonly #options: BrokerOptions;
  readonly #leases = new Map<string, Lease>();
  /** The last keys of each identity that has leases, for a server that has to start anew. */
  readonly #sessions = new Map<string, Session>();
  #server: KeyServer | undefined;
  /** The port is kept when the server has to start anew: running drives ask there. */
  #port = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(options: BrokerOptions) {
    this.#options = options;
  }

  /** Fails with the reason, for the user, when there are no keys. */
  async lease(identity: string, label: string): Promise<CredentialLease> {
    const keys = await this.#options.resolveKeys();
    if (this.#options.currentIdentity() !== identity)
      throw new Error('Somebody else has signed in meanwhile. Try again.');
    const token = randomBytes(32).toString('hex');
    const lease: Lease = { identity, label, lastError: null };
    this.#leases.set(token, lease);
    try {
      this.#server ??= this.#start();
      const port = await this.#server.port;
      this.#post({ kind: 'lease', token, identity, label });
      this.#tell(identity, { keys, error: null });
      return {
        env: brokerEnvironment(port, token),
        get lastError() {
          return lease.lastError;
        },
        release: () => this.#release(token),
      };
    } catch (error) {
      this.#release(token);
      throw error;
    }
  }

  /** Hands on the keys of who is signed in, as they are renewed. */
  async refreshNow(): Promise<void> {
    const identity = this.#options.currentIdentity();
    if (!identity || !this.#isLeased(identity)) return;
    try {
      const keys = await this.#options.resolveKeys();
      if (this.#options.currentIdentity() === identity) this.#tell(identity, { keys, error: null });
    } catch (error) {
      this.#tell(identity, { keys: null, error: messageOf(error).slice(0, 300) });
    }
  }

  #tell(identity: string, { keys, error }: Session): void {
    if (!this.#isLeased(identity)) return;
    this.#sessions.set(identity, { keys: keys ?? this.#sessions.get(identity)?.keys ?? null, error });
    for (const lease of this.#leases.values()) if (lease.identity === identity) lease.lastError = error;
    this.#post({ kind: 'keys', identity, keys, error });
  }

  #isLeased(identity: string): boolean {
    return this.#leases.values().some((lease) => lease.identity === identity);
  }

  #release(token: string): void {
    const lease = this.#leases.get(token);
    if (!lease) return;
    this.#leases.delete(token);
    if (!this.#isLeased(lease.identity)) this.#sessions.delete(lease.identity);
    this.#post({ kind: 'release', token });
    if (this.#leases.size === 0) this.#end();
  }

  #end(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
    this.#port = 0;
    void this.#server?.worker.terminate();
    this.#server = undefined;
  }

  #post(message: ToKeyServer): void {
    this.#server?.worker.postMessage(message);
  }

  #start(): KeyServer {
    const worker = new Worker(new URL('./keyServer.ts', import.meta.url), {
      workerData: { port: this.#port },
    });
    worker.unref();
    const { promise: port, resolve, reject } = Promise.withResolvers<number>();
    port.catch(() => {});
    let hasListened = false;
    worker.on('message', (message: FromKeyServer) => {
      if (message.kind === 'listening') {
        hasListened = true;
        this.#port = message.port;
        resolve(message.port);
        return;
      }
      const lease = this.#leases.get(message.token);
      if (lease) lease.lastError = message.error;
    });
    worker.on('error', reject);
    worker.on('exit', () => {
      reject(new Error('The keys for drives could not be handed out.'));
      if (this.#server?.worker !== worker) return;
      this.#server = undefined;
      if (hasListened && this.#leases.size > 0) this.#startAnew();
    });
    this.#timer ??= setInterval(
      () => void this.refreshNow(),
      this.#options.refreshInterval ?? 30_000,
    ).unref();
    return { worker, port };
  }

  #startAnew(): void {
    this.#server = this.#start();
    for (const [token, { identity, label }] of this.#leases)
      this.#post({ kind: 'lease', token, identity, label });
    for (const [identity, session] of this.#sessions) this.#post({ kind: 'keys', identity, ...session });
  }
}

/** Lets rclone ask for keys there, and nowhere else. */
export function brokerEnvironment(
  port: number,
  token: string,
  platform: NodeJS.Platform = process.platform,
): Record<string, string> {
  return {
    AWS_CONTAINER_CREDENTIALS_FULL_URI: `http://127.0.0.1:${port}/credentials`,
    AWS_CONTAINER_AUTHORIZATION_TOKEN: token,
    AWS_CONFIG_FILE: nullDevice(platform),
    AWS_SHARED_CREDENTIALS_FILE: nullDevice(platform),
    AWS_EC2_METADATA_DISABLED: 'true',
  };
}
