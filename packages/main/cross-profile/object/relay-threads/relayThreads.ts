import { Worker } from 'node:worker_threads';
import { defaultTrustedCertificates, type NetworkOptions } from '../../../connections/index.ts';
import { smallHeap } from '../../../threads/smallHeap.ts';
import type { TransferRun } from '../../transferRun.ts';
import type { FromRelayThread, Relay, RelayThreadData, ToRelayThread } from './messages.ts';

/** One alone is slower than the servers of a fast network. */
const threadCount = 2;
/** After so many failures in a row the servers want something that only the clients know. */
const mostFailures = 3;
/** How long they wait for the next part, in milliseconds. */
const longestIdle = 3000;

type Run = Pick<TransferRun, 'source' | 'destination' | 'signal'>;

/**
 * Sends parts of large objects on, in threads that live as long as there are any: all bytes would otherwise pass through the
 * thread that answers the window.
 */
export class RelayThreads {
  readonly #run: Run;
  #threads: Worker[] = [];
  readonly #running = new Map<number, (eTag?: string) => void>();
  #lastId = 0;
  #failures = 0;
  #idle: NodeJS.Timeout | undefined;

  constructor(run: Run) {
    this.#run = run;
    run.signal.addEventListener('abort', () => this.#end());
  }

  /** Whether both servers can be reached with nothing more than certificates, and take what is sent so. */
  get isUsable(): boolean {
    const { source, destination, signal } = this.#run;
    if (signal.aborted || this.#failures >= mostFailures) return false;
    return [source, destination].every(({ networkOptions }) => isDirect(networkOptions));
  }

  /** Answers the ETag of the part at the destination, or nothing when anything went wrong on the way. */
  relay(relay: Relay): Promise<string | undefined> {
    clearTimeout(this.#idle);
    if (!this.#threads.length) this.#threads = Array.from({ length: threadCount }, () => this.#start());
    const id = ++this.#lastId;
    const { promise, resolve } = Promise.withResolvers<string | undefined>();
    this.#running.set(id, resolve);
    this.#threads[id % threadCount]!.postMessage({ id, relay } satisfies ToRelayThread);
    return promise;
  }

  #start(): Worker {
    const { source, destination } = this.#run;
    const workerData: RelayThreadData = {
      sourceCa: certificatesFor(source.networkOptions),
      destinationCa: certificatesFor(destination.networkOptions),
    };
    return new Worker(new URL('./relayThread.ts', import.meta.url), { resourceLimits: smallHeap, workerData })
      .on('message', ({ id, eTag }: FromRelayThread) => this.#finish(id, eTag))
      .on('error', (error) => {
        console.error('[cross-profile] A thread that sends data on has failed', error);
        this.#end();
      });
  }

  #finish(id: number, eTag: string | undefined): void {
    this.#failures = eTag ? 0 : this.#failures + 1;
    this.#running.get(id)?.(eTag);
    this.#running.delete(id);
    if (!this.#running.size) this.#idle = setTimeout(() => this.#end(), longestIdle);
  }

  #end(): void {
    clearTimeout(this.#idle);
    for (const thread of this.#threads) void thread.terminate();
    this.#threads = [];
    for (const resolve of this.#running.values()) resolve();
    this.#running.clear();
  }
}

function isDirect({ proxyEnv, allowSelfSigned }: Partial<NetworkOptions> = {}): boolean {
  return !proxyEnv && !allowSelfSigned;
}

function certificatesFor({ extraCa = [] }: Partial<NetworkOptions> = {}): string[] {
  return [...defaultTrustedCertificates(), ...extraCa];
}
