import { setTimeout as delay } from 'node:timers/promises';
import {
  AbortMultipartUploadCommand,
  ListObjectsV2Command,
  S3Client,
  type S3ClientResolvedConfig,
  type ServiceInputTypes,
  type ServiceOutputTypes,
} from '@aws-sdk/client-s3';
import type { Command as SmithyCommand } from '@smithy/types';
import {
  areKeysRefused,
  attemptsOf,
  hasCode,
  isExpiredSignIn,
  isOffline,
  metadataOf,
} from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { withTransientRetry } from '../../transientRetry.ts';
import { uninterrupted } from '../logout/requestCalls.ts';
import { holdClient, type SignedIn } from './heldClient.ts';
import type { S3ClientManager } from './s3ClientManager.ts';

export interface LastingWork {
  /** Ends all requests but those that end something themselves. */
  signal: AbortSignal;
  /** Hears why the work waits, for the user; and without a reason that it goes on. */
  onWaiting(reason?: string): void;
}

/** Who is signed in, with a way to renew what expires meanwhile. */
export interface LastingSignIn extends SignedIn {
  clients: SignedIn['clients'] & Pick<S3ClientManager, 'renewExpired'>;
}

type Command = Parameters<S3Client['send']>[0];

/** Waits for the network and for renewed keys. */
export interface LastingClient extends S3Client {
  /** For content that can be sent only once: `make` is asked for a command before each try. */
  sendMade<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
    make: () => Promise<
      SmithyCommand<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>
    >,
  ): Promise<Output>;
}

/** Milliseconds between two looks for a new sign-in. */
const signInWait = 1000;

/**
 * A client for work that runs for hours. Each request goes out under the keys that its sign-in has then, and to nobody else's
 * storage. Expired keys and a lost network hold a request up and do not fail it. Only for content that can be sent again.
 */
export function lastingClient(signedIn: LastingSignIn, work: LastingWork): S3Client {
  const requests = new LastingRequests(signedIn, work);
  return Object.create(S3Client.prototype, {
    config: { get: () => requests.config },
    // A request of the window may have begun the work, but does not end it.
    send: { value: (command: Command) => uninterrupted(() => requests.send(command)) },
  });
}

class LastingRequests {
  readonly #clients: LastingSignIn['clients'];
  readonly #hold: () => S3Client;
  readonly #work: LastingWork;
  #last: S3Client | undefined;
  /** Nothing more is asked with their keys. */
  readonly #expired = new WeakSet<S3Client>();
  #reason: string | undefined;
  /** The last look for what is wrong with a client's keys. */
  #look: { client: S3Client; began: number; refusal: Promise<unknown> } | undefined;

  constructor(signedIn: LastingSignIn, work: LastingWork) {
    this.#clients = signedIn.clients;
    this.#hold = holdClient(signedIn);
    this.#work = work;
  }

  get config(): S3Client['config'] {
    return (this.#last ?? this.#hold()).config;
  }

  async send(command: Command): Promise<unknown> {
    const { signal } = this.#work;
    const ending = command instanceof AbortMultipartUploadCommand;
    let attempts = 0;
    const trySending = async () => {
      for (;;) {
        if (!ending) signal.throwIfAborted();
        const client = await this.#usableClient();
        const sent = performance.now();
        try {
          return await client.send(command, ending ? {} : { abortSignal: signal });
        } catch (error) {
          attempts += attemptsOf(error);
          Object.assign(error as object, { $metadata: { ...metadataOf(error), attempts } });
          const reason = await this.#explain(error, client, command, sent);
          if (!isExpiredSignIn(reason)) throw reason;
          this.#expired.add(client);
        }
      }
    };
    try {
      return await withTransientRetry(trySending, {
        maxAttempts: 1,
        longestOffline: Number.POSITIVE_INFINITY,
        onOffline: () => this.#tell('Waiting for the network…'),
        signal,
      });
    } catch (error) {
      if (!ending) signal.throwIfAborted();
      throw error;
    } finally {
      this.#tell();
    }
  }

  /** Has expired keys renewed, or waits until the user has signed in again. */
  async #usableClient(): Promise<S3Client> {
    let client = this.#findClient();
    if (client) return client;
    await this.#clients.renewExpired().catch((error) => {
      if (isOffline(error)) throw error;
      console.warn('[connections] Expired keys could not be renewed:', messageOf(error));
    });
    for (;;) {
      client = this.#findClient();
      if (client) return client;
      this.#tell('Waiting for you to sign in again…');
      await delay(signInWait, undefined, { signal: this.#work.signal });
    }
  }

  /** Nothing while the keys have expired. */
  #findClient(): S3Client | undefined {
    try {
      this.#last = this.#hold();
    } catch (error) {
      if (isExpiredSignIn(error)) return undefined;
      throw error;
    }
    return this.#expired.has(this.#last) ? undefined : this.#last;
  }

  /** S3 refuses a HEAD without words. Then another request tells whether the keys are the reason. */
  async #explain(error: unknown, client: S3Client, { input }: Command, sent: number): Promise<unknown> {
    if (!hasCode(error, 'HTTP_400', 'HTTP_403') || !('Bucket' in input)) return error;
    // Thousands of objects may be forbidden: those that are asked for side by side share a look.
    if (this.#look?.client !== client || this.#look.began < sent) {
      const looking = client.send(new ListObjectsV2Command({ Bucket: input.Bucket, MaxKeys: 1 }));
      const refusal = looking.then(
        () => undefined,
        (reason) => reason,
      );
      this.#look = { client, began: performance.now(), refusal };
    }
    const reason = await this.#look.refusal;
    if (isOffline(reason)) throw reason;
    return isExpiredSignIn(reason) || areKeysRefused(reason) ? reason : error;
  }

  #tell(reason?: string): void {
    if (reason === this.#reason) return;
    this.#reason = reason;
    this.#work.onWaiting(reason);
  }
}
