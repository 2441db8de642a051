import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { runThread } from '../../../threads/runThread.ts';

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
  await runThread(new URL('./zipThread.ts', import.meta.url), {
    workerData: { job, path },
    signal,
    onMessage: onProgress,
  });
}
