import { Worker } from 'node:worker_threads';
import { smallHeap } from '../../../threads/smallHeap.ts';
import { askedCount, receivedCount } from './limits.ts';
import {
  type Answer,
  type Destination,
  type FromReceiver,
  leftToClient,
  type RangeRequest,
  type ToReceiver,
} from './messages.ts';
import { Shares } from './shares.ts';

/** Receives ranges of an object in a thread that all downloads share, and that writes them into the file. */
export class RangeReceiver {
  readonly #thread = getThread();
  readonly #file = this.#thread.join(this);
  readonly #onFilled: (position: number) => void;
  readonly #running = new Map<number, PromiseWithResolvers<Answer>>();
  readonly #ended = Promise.withResolvers<void>();
  /** Why nothing more is received. */
  #end: Error | undefined;
  #lastId = 0;

  /** Starts the thread ahead of a download, and has it wait until the user has chosen where that goes. */
  static prepare(chosen: Promise<unknown>): void {
    getThread().waitFor(chosen);
  }

  constructor(destination: Destination, onFilled: (position: number) => void) {
    this.#onFilled = onFilled;
    this.#thread.post({ type: 'start', file: this.#file, ...destination });
  }

  /** Waits until one more range can be asked for, which is to be chosen then. */
  takeTurn(): Promise<number> {
    return this.#end ? Promise.reject(this.#end) : this.#thread.turns.take(this);
  }

  /**
   * Waits for a place in memory, which a range keeps until all of it is in the file. Take them in the order of the ranges: as
   * each is written after the one before it, those behind must not hold all places while it has none.
   */
  takePlace(): Promise<number> {
    const place = this.#end ? Promise.reject(this.#end) : this.#thread.places.take(this);
    place.catch(() => {}); // whoever gets the range hears of it
    return place;
  }

  /** Lets another range or download have them. Not after a failure: `stop` sees to that. */
  giveBack(turn: number, place: number): void {
    this.#thread.turns.giveBack(this, turn);
    this.#thread.places.giveBack(this, place);
  }

  /** Asks for a range, also while it has no place yet. Settles when what has arrived is in the file. */
  get(range: Omit<RangeRequest, 'id' | 'file'>, place: Promise<number>): Promise<Answer> {
    if (this.#end) return Promise.reject(this.#end);
    const id = ++this.#lastId;
    const answer = Promise.withResolvers<Answer>();
    this.#running.set(id, answer);
    const file = this.#file;
    this.#thread.post({ type: 'get', id, file, ...range });
    place.then(
      (number) => this.#running.has(id) && this.#thread.post({ type: 'place', id, file, place: number }),
      () => {},
    );
    return answer.promise;
  }

  /** Breaks off what runs. Afterwards nothing is written any more. */
  async stop(): Promise<void> {
    if (!this.#end) {
      // By its name nobody takes it for something to repeat.
      this.#end = Object.assign(new Error('The download was stopped.'), { name: 'AbortError' });
      this.#thread.post({ type: 'stop', file: this.#file });
    }
    await this.#ended.promise;
  }

  /** For the thread. */
  hear(message: FromReceiver): void {
    if (message.type === 'filled') this.#onFilled(message.position);
    else if (message.type === 'stopped') this.leave();
    else {
      const running = this.#running.get(message.id);
      this.#running.delete(message.id);
      if (this.#end) running?.reject(this.#end);
      else if (message.type === 'answer') running?.resolve(message.answer);
      else running?.reject(Object.assign(message.error, message.code && { code: message.code }));
    }
  }

  /** The thread does nothing more for it. */
  leave(): void {
    this.#end ??= Object.assign(new Error('The thread that receives data has ended.'), {
      code: leftToClient,
    });
    this.#thread.leave(this, this.#file, this.#end);
    for (const running of this.#running.values()) running.reject(this.#end);
    this.#running.clear();
    this.#ended.resolve();
  }
}

/** How long the thread waits for the next download, in milliseconds: starting it takes a tenth of a second. */
const longestIdle = 3000;
let sharedThread: ReceiverThread | undefined;

function getThread(): ReceiverThread {
  sharedThread ??= new ReceiverThread();
  return sharedThread;
}

class ReceiverThread {
  readonly turns = new Shares<RangeReceiver>(askedCount);
  readonly places = new Shares<RangeReceiver>(receivedCount);
  readonly #worker: Worker;
  readonly #receivers = new Map<number, RangeReceiver>();
  #lastFile = 0;
  #idle: NodeJS.Timeout | undefined;

  constructor() {
    this.#worker = new Worker(new URL('./receiverThread.ts', import.meta.url), { resourceLimits: smallHeap });
    this.#worker
      .on('message', (message: FromReceiver) => this.#receivers.get(message.file)?.hear(message))
      .on('error', (error) => console.error('[downloads] The thread that receives data has failed', error))
      .on('exit', () => {
        this.#forget();
        for (const receiver of this.#receivers.values()) receiver.leave();
      });
    this.#rest();
  }

  /** Does not end before this settles. */
  waitFor(event: Promise<unknown>): void {
    clearTimeout(this.#idle);
    const rest = () => {
      if (this.#receivers.size === 0) this.#rest();
    };
    event.then(rest, rest);
  }

  /** Answers the number of the receiver's file. */
  join(receiver: RangeReceiver): number {
    clearTimeout(this.#idle);
    this.#worker.ref();
    this.turns.join(receiver);
    this.places.join(receiver);
    this.#receivers.set(++this.#lastFile, receiver);
    return this.#lastFile;
  }

  leave(receiver: RangeReceiver, file: number, reason: Error): void {
    this.turns.leave(receiver, reason);
    this.places.leave(receiver, reason);
    this.#receivers.delete(file);
    if (this.#receivers.size === 0) this.#rest();
  }

  post(message: ToReceiver): void {
    this.#worker.postMessage(message);
  }

  /** An idle thread does not keep the program from ending. */
  #rest(): void {
    clearTimeout(this.#idle);
    this.#worker.unref();
    const end = () => {
      this.#forget();
      void this.#worker.terminate();
    };
    this.#idle = setTimeout(end, longestIdle).unref();
  }

  #forget(): void {
    clearTimeout(this.#idle);
    if (sharedThread === this) sharedThread = undefined;
  }
}
