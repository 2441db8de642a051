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
  const stop = () => void worker.terminate();
  signal.addEventListener('abort', stop);
  if (signal.aborted) stop();
  try {
    // Waiting fails when the thread does. The file is closed by then.
    await once(worker, 'exit');
  } finally {
    signal.removeEventListener('abort', stop);
  }
  signal.throwIfAborted();
}
