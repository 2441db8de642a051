import { Worker } from 'node:worker_threads';
import { smallHeap } from '../../../threads/smallHeap.ts';
import type {
  FromObjectThread,
  ObjectThreadData,
  Outcome,
  ToObjectThread,
  WholeObject,
} from './wholeObjects.ts';

/** In milliseconds for making a file. A network drive takes longer. */
const slowDisk = 1;

interface Running {
  resolve(outcome: Outcome): void;
  onBytes(length: number): void;
  /** The bytes of which `onBytes` has heard. */
  received: number;
}

/** Receives small objects in a thread of its own. It never fails: then there is just less of the object, or nothing. */
export class ObjectReceiver {
  readonly #thread: Worker;
  readonly #running = new Map<number, Running>();
  #lastId = 0;
  #hasEnded = false;
  /** Of the last objects, in milliseconds. */
  #diskTime = 0;

  constructor(workerData: ObjectThreadData) {
    this.#thread = new Worker(new URL('./objectThread.ts', import.meta.url), {
      resourceLimits: smallHeap,
      workerData,
    });
    this.#thread
      .on('message', (message: FromObjectThread) => {
        if ('outcome' in message) this.#end(message.id, message.outcome);
        else this.#proceed(message.id, message.received);
      })
      .on('error', (error) => console.error('[downloads] The thread for small objects has failed', error))
      .on('exit', () => {
        this.#hasEnded = true;
        for (const id of this.#running.keys()) this.#end(id, { written: 0 });
      });
  }

  /** How many objects the thread is at. */
  get load(): number {
    return this.#running.size;
  }

  /** The thread has crashed. */
  get hasEnded(): boolean {
    return this.#hasEnded;
  }

  /** The thread mostly waits for the disk, which could do more at once. */
  get isHeldUp(): boolean {
    return this.#diskTime > slowDisk;
  }

  receive(object: WholeObject, onBytes: (length: number) => void): Promise<Outcome> {
    const { promise, resolve } = Promise.withResolvers<Outcome>();
    const id = ++this.#lastId;
    this.#running.set(id, { resolve, onBytes, received: 0 });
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

  #proceed(id: number, received: number): void {
    const running = this.#running.get(id);
    if (!running || received <= running.received) return;
    running.onBytes(received - running.received);
    running.received = received;
  }

  #end(id: number, outcome: Outcome): void {
    this.#diskTime += ((outcome.diskTime ?? 0) - this.#diskTime) / 10;
    this.#proceed(id, outcome.written);
    this.#running.get(id)?.resolve(outcome);
    this.#running.delete(id);
  }

  #post(message: ToObjectThread): void {
    this.#thread.postMessage(message);
  }
}
