import { once } from 'node:events';
import { Worker, type WorkerOptions } from 'node:worker_threads';
import { smallHeap } from './smallHeap.ts';

interface RunOptions extends WorkerOptions {
  signal?: AbortSignal | undefined;
  onMessage?: ((message: never) => void) | undefined;
}

/** Does one thing in a thread of its own, which ends after it, or as soon as the signal is aborted. Fails as the thread does. */
export async function runThread(script: URL, { signal, onMessage, ...options }: RunOptions): Promise<void> {
  const worker = new Worker(script, { resourceLimits: smallHeap, ...options });
  worker.on('message', (message) => onMessage?.(message as never));
  const stop = () => void worker.terminate();
  signal?.addEventListener('abort', stop);
  if (signal?.aborted) stop();
  try {
    // Waiting fails when the thread does.
    await once(worker, 'exit');
  } finally {
    signal?.removeEventListener('abort', stop);
  }
  signal?.throwIfAborted();
}
