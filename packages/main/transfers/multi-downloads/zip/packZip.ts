import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';

interface PackOptions {
  signal: AbortSignal;
  /** Hears now and then how much of the objects is packed. */
  onProgress(packedBytes: number): void;
}

/** Packs the objects that a job has fetched into a new ZIP file. After a stop or failure it is left unfinished. */
export async function packZip(
  job: MultiDownloadJob,
  path: string,
  { signal, onProgress }: PackOptions,
): Promise<void> {
  const worker = new Worker(new URL('./zipThread.ts', import.meta.url), {
    workerData: { job, path },
    resourceLimits: { maxYoungGenerationSizeMb: 4 },
  });
  worker.on('message', onProgress);
  let failure: unknown;
  worker.on('error', (error) => {
    failure = error;
  });
  const stop = () => void worker.terminate();
  signal.addEventListener('abort', stop);
  if (signal.aborted) stop();
  // Only then is the file closed.
  await once(worker, 'exit');
  signal.removeEventListener('abort', stop);
  signal.throwIfAborted();
  if (failure) throw failure;
}
