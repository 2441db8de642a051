import { Worker } from 'node:worker_threads';
import {
  type Answer,
  type Destination,
  type FromReceiver,
  leftToClient,
  type RangeRequest,
  type ToReceiver,
} from './messages.ts';

/** How long a thread waits for the next download, in milliseconds: starting one takes a tenth of a second. */
const longestIdle = 30_000;
const idle = new Map<Worker, NodeJS.Timeout>();
/** Each needs about 60 MB. */
const mostBusy = 3;
let busy = 0;

/** Receives ranges of an object in a thread, which writes them into the file. */
export class RangeReceiver {
  readonly #worker = takeWorker();
  readonly #onFilled: (position: number) => void;
  readonly #running = new Map<number, PromiseWithResolvers<Answer>>();
  readonly #ended = Promise.withResolvers<void>();
  /** Why nothing more is received. */
  #end: Error | undefined;
  #lastId = 0;

  /** Whether there may be one more at the moment. */
  static isAvailable(): boolean {
    return busy < mostBusy;
  }

  /** Starts a thread ahead of its download, if none waits already. */
  static prepare(): void {
    if (idle.size === 0) leaveWorker(startWorker());
  }

  constructor(destination: Destination, onFilled: (position: number) => void) {
    this.#onFilled = onFilled;
    busy++;
    void this.#ended.promise.then(() => busy--);
    this.#worker.on('message', this.#hear).on('exit', this.#fail);
    this.#post({ type: 'start', ...destination });
  }

  /** Settles when what has arrived is in the file. */
  get(request: Omit<RangeRequest, 'id'>): Promise<Answer> {
    if (this.#end) return Promise.reject(this.#end);
    const id = ++this.#lastId;
    const answer = Promise.withResolvers<Answer>();
    this.#running.set(id, answer);
    this.#post({ type: 'get', id, ...request });
    return answer.promise;
  }

  /** Breaks off what runs. Afterwards nothing is written any more. */
  async stop(): Promise<void> {
    if (!this.#end) {
      // By its name nobody takes it for something to repeat.
      this.#end = Object.assign(new Error('The download was stopped.'), { name: 'AbortError' });
      this.#post({ type: 'stop' });
    }
    await this.#ended.promise;
  }

  readonly #hear = (message: FromReceiver): void => {
    if (message.type === 'filled') this.#onFilled(message.position);
    else if (message.type === 'stopped') this.#leave();
    else {
      const running = this.#running.get(message.id);
      this.#running.delete(message.id);
      if (this.#end) running?.reject(this.#end);
      else if (message.type === 'answer') running?.resolve(message.answer);
      else running?.reject(Object.assign(message.error, message.code && { code: message.code }));
    }
  };

  #leave(): void {
    this.#worker.off('message', this.#hear).off('exit', this.#fail);
    leaveWorker(this.#worker);
    this.#settle();
  }

  readonly #fail = (): void => {
    this.#end ??= Object.assign(new Error('The thread that receives data has ended.'), {
      code: leftToClient,
    });
    this.#settle();
  };

  #settle(): void {
    this.#ended.resolve();
    for (const running of this.#running.values()) running.reject(this.#end);
    this.#running.clear();
  }

  #post(message: ToReceiver): void {
    this.#worker.postMessage(message);
  }
}

function startWorker(): Worker {
  // Received bytes lie outside of its heap, which would otherwise grow by far more than it needs.
  const resourceLimits = { maxYoungGenerationSizeMb: 4 };
  const worker = new Worker(new URL('./receiverThread.ts', import.meta.url), { resourceLimits });
  return worker
    .on('error', (error) => console.error('[downloads] The thread that receives data has failed', error))
    .on('exit', () => forgetIdle(worker));
}

function takeWorker(): Worker {
  const [worker] = idle.keys();
  if (!worker) return startWorker();
  forgetIdle(worker);
  worker.ref();
  return worker;
}

/** An idle thread does not keep the program from ending. */
function leaveWorker(worker: Worker): void {
  worker.unref();
  const end = () => {
    idle.delete(worker);
    void worker.terminate();
  };
  idle.set(worker, setTimeout(end, longestIdle).unref());
}

function forgetIdle(worker: Worker): void {
  clearTimeout(idle.get(worker));
  idle.delete(worker);
}
