import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { withinTime } from '../../async/withinTime.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { FromUploadWorker, ToUploadWorker } from '../upload-worker/messages.ts';

/** Uploads make many objects of short life, for which the thread's memory would grow by 48 MB, and stay so. */
const resourceLimits = { maxYoungGenerationSizeMb: 12 };

interface UploadThreadOptions {
  /** The worker's program. */
  script: URL;
  readyTimeout: number;
  /** What every new worker hears first. */
  greeting(): ToUploadWorker | undefined;
  onMessage(message: FromUploadWorker): void;
  /** The worker is gone, and with it all that ran in it. */
  onGone(reason: string): void;
}

interface Running {
  worker: Worker;
  ready: PromiseWithResolvers<void>;
}

/** The one worker thread in which uploads run. It starts when it is first needed, and again after it has died. */
export class UploadThread {
  readonly #options: UploadThreadOptions;
  #current: Running | undefined;

  constructor(options: UploadThreadOptions) {
    this.#options = options;
  }

  /** Starts the worker if none runs, and returns when it listens. */
  async ready(): Promise<void> {
    const running = this.#start();
    const timeout = 'Worker ready timeout';
    try {
      await withinTime(running.ready.promise, this.#options.readyTimeout, timeout);
    } catch (error) {
      // Nothing happens when the worker has died instead.
      this.#gone(running, timeout);
      void running.worker.terminate();
      throw error;
    }
  }

  /** Says something to the worker, and starts one if none runs. */
  send(message: ToUploadWorker): void {
    this.#start().worker.postMessage(message);
  }

  /** Says something that no new worker needs to hear. */
  tell(message: ToUploadWorker): void {
    this.#current?.worker.postMessage(message);
  }

  #start(): Running {
    if (this.#current) return this.#current;
    const { script, greeting, onMessage } = this.#options;
    const path = fileURLToPath(script);
    if (!existsSync(path)) throw new Error(`Upload worker script not found at ${path}`);

    const running: Running = {
      worker: new Worker(script, { resourceLimits }),
      ready: Promise.withResolvers(),
    };
    const { worker, ready } = running;
    ready.promise.catch(() => {});
    this.#current = running;
    worker.unref();
    worker.on('message', (message: FromUploadWorker) => {
      if (this.#current !== running) return;
      if (message.type === 'ready') ready.resolve();
      else onMessage(message);
    });
    worker.on('error', (error) => {
      if (this.#current === running) console.error('[UploadWorkerManager] Worker error:', error);
      this.#gone(running, `Worker crashed: ${messageOf(error)}`);
    });
    worker.on('exit', (code) => {
      if (this.#current === running) {
        console.warn(`[UploadWorkerManager] Worker exited with code ${code}. Will restart on next upload.`);
      }
      this.#gone(running, 'Worker exited unexpectedly');
    });
    const first = greeting();
    if (first) worker.postMessage(first);
    return running;
  }

  #gone(running: Running, reason: string): void {
    if (this.#current !== running) return;
    this.#current = undefined;
    running.ready.reject(new Error(reason));
    this.#options.onGone(reason);
  }
}
