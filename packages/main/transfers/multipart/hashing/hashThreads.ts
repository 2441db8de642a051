import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';
import { smallHeap } from '../../../threads/smallHeap.ts';
import type { Digests, FromHashThread, Reading, ToHashThread } from './messages.ts';

/** A reading under way in another thread. */
export interface RunningReading {
  /** Settles only when nothing reads the file any more, also after a stop. */
  digests: Promise<Digests>;
  /** Lets the thread read so many bytes from the file's start. */
  proceed(upTo: number): void;
  stop(): void;
}

/** One processor is left to the program itself. */
const mostThreads = Math.min(4, Math.max(1, availableParallelism() - 1));
const threads = new Set<HashThread>();
/** How long a thread waits for the next file, in milliseconds: each takes up 20 MB. */
const longestIdle = 3000;

/** Reads and hashes a file in a thread that is kept for the next one. The signal stops it. */
export function startReading(reading: Reading, signal?: AbortSignal): RunningReading {
  const [idlest] = [...threads].sort((a, b) => a.load - b.load);
  const thread = idlest && (!idlest.load || threads.size >= mostThreads) ? idlest : new HashThread();
  const running = thread.start(reading);
  const forget = () => signal?.removeEventListener('abort', running.stop);
  running.digests.then(forget, forget);
  signal?.addEventListener('abort', running.stop);
  if (signal?.aborted) running.stop();
  return running;
}

class HashThread {
  readonly #worker = new Worker(new URL('./hashThread.ts', import.meta.url), {
    resourceLimits: smallHeap,
  });
  readonly #running = new Map<number, PromiseWithResolvers<Digests>>();
  #lastId = 0;
  #idle: NodeJS.Timeout | undefined;

  constructor() {
    threads.add(this);
    this.#worker.on('message', (message: FromHashThread) => {
      const reading = this.#running.get(message.id);
      this.#running.delete(message.id);
      if (!this.#running.size) this.#rest();
      if ('digests' in message) reading?.resolve(message.digests);
      else reading?.reject(Object.assign(message.error, message.code && { code: message.code }));
    });
    this.#worker.on('error', (error) => this.#fail(error));
    this.#worker.on('exit', () => this.#fail(new Error('The thread that reads files has ended.')));
  }

  get load(): number {
    return this.#running.size;
  }

  start(reading: Reading): RunningReading {
    const id = ++this.#lastId;
    const ended = Promise.withResolvers<Digests>();
    this.#running.set(id, ended);
    clearTimeout(this.#idle);
    this.#worker.ref();
    this.#post({ type: 'read', id, reading });
    return {
      digests: ended.promise,
      proceed: (upTo) => this.#post({ type: 'proceed', id, upTo }),
      stop: () => this.#post({ type: 'stop', id }),
    };
  }

  #post(message: ToHashThread): void {
    this.#worker.postMessage(message);
  }

  /** An idle thread does not keep the program from ending. */
  #rest(): void {
    this.#worker.unref();
    const end = () => {
      threads.delete(this);
      void this.#worker.terminate();
    };
    this.#idle = setTimeout(end, longestIdle).unref();
  }

  #fail(error: unknown): void {
    threads.delete(this);
    for (const reading of this.#running.values()) reading.reject(error);
    this.#running.clear();
  }
}
