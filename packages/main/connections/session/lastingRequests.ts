import { finished, Readable } from 'node:stream';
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
import { withTransientRetry } from '../../async/transientRetry.ts';
import {
  areKeysRefused,
  attemptsOf,
  hasCode,
  isExpiredSignIn,
  isOffline,
  isRedirect,
  metadataOf,
} from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { uninterrupted } from '../logout/requestCalls.ts';

export interface LastingWork {
  /** Ends all requests but those that end something themselves. */
  signal: AbortSignal;
  /** Hears why the work waits, for the user; and without a reason that it goes on. */
  onWaiting(reason?: string): void;
}

/** Where a lasting client has its clients from. */
export interface ClientSource {
  /** What the user is told while only they can help. */
  readonly signInReason: string;
  readonly config: S3Client['config'];
  /**
   * The client for a request that is sent now. Once its keys have expired this is another one, or fails with the code of an
   * expired sign-in, or is still the same.
   */
  getClient(isExpired: (client: S3Client) => boolean): S3Client | Promise<S3Client>;
  /** Asked once before the user is. */
  renewExpired?(): Promise<void>;
  close(): void;
}

type Command = Parameters<S3Client['send']>[0];

interface SendOptions {
  /** Ends this request alone. */
  abortSignal?: AbortSignal | undefined;
}

/**
 * A client for work that runs for hours. Each request goes out under the keys that are valid then. Expired keys and a lost
 * network hold a request up and do not fail it. `send` is only for content that can be sent again.
 */
export interface LastingClient extends S3Client {
  /**
   * For content that can be sent only once: `make` is asked for a command before each try. Its stream is closed when the
   * request ends, and fails it when it breaks off.
   */
  sendMade<Input extends ServiceInputTypes, Output extends ServiceOutputTypes>(
    make: () => Promise<
      SmithyCommand<ServiceInputTypes, Input, ServiceOutputTypes, Output, S3ClientResolvedConfig>
    >,
  ): Promise<Output>;
}

/** Milliseconds between two looks for a new sign-in. */
const signInWait = 1000;

export function createLastingClient(source: ClientSource, work: LastingWork): LastingClient {
  const requests = new LastingRequests(source, work);
  return Object.create(S3Client.prototype, {
    config: { get: () => source.config },
    // A request of the window may have begun the work, but does not end it.
    send: {
      value: (command: Command, options?: SendOptions) =>
        uninterrupted(() => requests.send(command, options?.abortSignal)),
    },
    sendMade: { value: (make: () => Promise<Command>) => uninterrupted(() => requests.sendMade(make)) },
    destroy: { value: () => source.close() },
  });
}

class LastingRequests {
  readonly #source: ClientSource;
  readonly #work: LastingWork;
  /** Nothing more is asked with their keys. */
  readonly #expired = new WeakSet<S3Client>();
  #reason: string | undefined;
  /** The last look for what is wrong with a client's keys. */
  #look: { client: S3Client; began: number; refusal: Promise<unknown> } | undefined;

  constructor(source: ClientSource, work: LastingWork) {
    this.#source = source;
    this.#work = work;
  }

  send(command: Command, signal?: AbortSignal): Promise<unknown> {
    return this.sendMade(() => command, { isEnding: command instanceof AbortMultipartUploadCommand, signal });
  }

  async sendMade(
    make: () => Command | Promise<Command>,
    { isEnding = false, signal: ownSignal }: { isEnding?: boolean; signal?: AbortSignal | undefined } = {},
  ): Promise<unknown> {
    const signal = ownSignal ? AbortSignal.any([this.#work.signal, ownSignal]) : this.#work.signal;
    let attempts = 0;
    let refusals = 0;
    let isRedirected = false;
    const trySending = async () => {
      for (;;) {
        if (!isEnding) signal.throwIfAborted();
        const client = await this.#usableClient(signal);
        const command = await make();
        const sent = performance.now();
        try {
          return await sendOnce(client, command, isEnding ? undefined : signal);
        } catch (error) {
          attempts += attemptsOf(error);
          Object.assign(error as object, { $metadata: { ...metadataOf(error), attempts } });
          // The client has learned where the bucket is, but could not send a stream again.
          if (isRedirect(error) && !isRedirected && streamOf(command)) {
            isRedirected = true;
            continue;
          }
          const reason = await this.#explain(error, client, command, sent);
          if (!isExpiredSignIn(reason)) throw reason;
          this.#expired.add(client);
          // New keys that are refused at once are no reason to fetch others without a pause.
          if (refusals++ > 0) await this.#waitForSignIn(signal);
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
      if (!isEnding) signal.throwIfAborted();
      throw error;
    } finally {
      this.#tell();
    }
  }

  /** Has expired keys renewed, or waits until the user has signed in again. */
  async #usableClient(signal: AbortSignal): Promise<S3Client> {
    let client = await this.#findClient();
    if (client) return client;
    await this.#source.renewExpired?.().catch((error) => {
      if (isOffline(error)) throw error;
      console.warn('[connections] Expired keys could not be renewed:', messageOf(error));
    });
    for (;;) {
      client = await this.#findClient();
      if (client) return client;
      await this.#waitForSignIn(signal);
    }
  }

  /** Nothing while the keys have expired. */
  async #findClient(): Promise<S3Client | undefined> {
    try {
      const client = await this.#source.getClient((client) => this.#expired.has(client));
      return this.#expired.has(client) ? undefined : client;
    } catch (error) {
      if (isExpiredSignIn(error)) return undefined;
      throw error;
    }
  }

  async #waitForSignIn(signal: AbortSignal): Promise<void> {
    this.#tell(this.#source.signInReason);
    await delay(signInWait, undefined, { signal });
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

/**
 * The AWS client would wait for ever for the rest of a stream that breaks off, and leaves open one that it did not need. With
 * checksums it sends a stream of its own, whose error nobody hears: that would end the program.
 */
async function sendOnce(client: S3Client, command: Command, abortSignal?: AbortSignal): Promise<unknown> {
  const stream = streamOf(command);
  if (!stream) return await client.send(command, abortSignal ? { abortSignal } : {});
  const broken = new AbortController();
  finished(stream, { writable: false }, (error) => error && broken.abort(error));
  command.middlewareStack.add(
    (next) => (args) => {
      (args.request as { body: Readable }).body.on('error', () => {});
      return next(args);
    },
    { step: 'finalizeRequest' },
  );
  const signals = [broken.signal, ...(abortSignal ? [abortSignal] : [])];
  try {
    return await client.send(command, { abortSignal: AbortSignal.any(signals) });
  } catch (error) {
    throw broken.signal.aborted ? broken.signal.reason : error;
  } finally {
    stream.destroy();
  }
}

function streamOf({ input }: Command): Readable | undefined {
  return 'Body' in input && input.Body instanceof Readable ? input.Body : undefined;
}
