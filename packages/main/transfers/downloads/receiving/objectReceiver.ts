import { Worker } from 'node:worker_threads';
import type {
  FromObjectThread,
  ObjectThreadData,
  Outcome,
  ToObjectThread,
  WholeObject,
} from './wholeObjects.ts';

/** Receives small objects in a thread of its own. It never fails: then there is just less of the object, or nothing. */
export class ObjectReceiver {
  readonly #thread: Worker;
  readonly #running = new Map<number, (outcome: Outcome) => void>();
  #lastId = 0;
  #hasEnded = false;

  constructor(workerData: ObjectThreadData) {
    // Received bytes lie outside of its heap, which would otherwise grow by far more than it needs.
    const resourceLimits = { maxYoungGenerationSizeMb: 4 };
    this.#thread = new Worker(new URL('./objectThread.ts', import.meta.url), { resourceLimits, workerData });
    this.#thread
      .on('message', ({ id, outcome }: FromObjectThread) => this.#end(id, outcome))
      .on('error', (error) => console.error('[downloads] The thread for small objects has failed', error))
      .on('exit', () => {
        this.#hasEnded = true;
        for (const id of this.#running.keys()) this.#end(id, { written: 0 });
      });
  }

  receive(object: WholeObject): Promise<Outcome> {
    const { promise, resolve } = Promise.withResolvers<Outcome>();
    const id = ++this.#lastId;
    this.#running.set(id, resolve);
    if (this.#hasEnded) this.#end(id, { written: 0 });
    else this.#post({ id, object });
    return promise;
  }

  /** Breaks off what runs. */
  stop(): void {
    this.#post('stop');
  }

  async close(): Promise<void> {
    await this.#thread.terminate();
  }

  #end(id: number, outcome: Outcome): void {
    this.#running.get(id)?.(outcome);
    this.#running.delete(id);
  }

  #post(message: ToObjectThread): void {
    this.#thread.postMessage(message);
  }
}
