import { Worker } from 'node:worker_threads';
import type { Answer, FromReceiver, RangeRequest, ReceiverData, ToReceiver } from './messages.ts';

/** Receives ranges of an object in a thread, which writes them into the file. */
export class RangeReceiver {
  readonly #worker: Worker;
  readonly #running = new Map<number, PromiseWithResolvers<Answer>>();
  readonly #stopped = Promise.withResolvers<void>();
  #isStopping = false;
  #lastId = 0;

  constructor(data: ReceiverData, onFilled: (position: number) => void) {
    this.#worker = new Worker(new URL('./receiverThread.ts', import.meta.url), { workerData: data });
    this.#worker
      .on('message', (message: FromReceiver) => {
        if (message.type === 'filled') onFilled(message.position);
        else if (message.type === 'stopped') this.#stopped.resolve();
        else this.#settle(message);
      })
      .on('error', (error) => this.#fail(error))
      .on('exit', () => this.#fail(new Error('The thread that receives data has ended.')));
  }

  /** Settles when what has arrived is in the file. */
  get(request: Omit<RangeRequest, 'id'>): Promise<Answer> {
    if (this.#isStopping) return Promise.reject(stopped());
    const id = ++this.#lastId;
    const answer = Promise.withResolvers<Answer>();
    this.#running.set(id, answer);
    this.#post({ type: 'get', id, ...request });
    return answer.promise;
  }

  /** Breaks off what runs. Afterwards nothing is written any more. */
  async stop(): Promise<void> {
    if (!this.#isStopping) {
      this.#isStopping = true;
      this.#post({ type: 'stop' });
    }
    await this.#stopped.promise;
    await this.#worker.terminate();
  }

  #settle(message: Extract<FromReceiver, { id: number }>): void {
    const running = this.#running.get(message.id);
    this.#running.delete(message.id);
    if (this.#isStopping) running?.reject(stopped());
    else if (message.type === 'answer') running?.resolve(message.answer);
    else running?.reject(Object.assign(message.error, message.code && { code: message.code }));
  }

  #fail(error: Error): void {
    this.#stopped.resolve();
    for (const running of this.#running.values()) running.reject(this.#isStopping ? stopped() : error);
    this.#running.clear();
  }

  #post(message: ToReceiver): void {
    this.#worker.postMessage(message);
  }
}

/** By its name nobody takes it for something to repeat. */
function stopped(): Error {
  return Object.assign(new Error('The download was stopped.'), { name: 'AbortError' });
}
