/*
 * Runs as a worker thread: it takes a job and a target path from workerData, hands the job's
 * entries one by one to a ZIP writer, and posts the running byte total to the parent thread.
 */
import { parentPort, workerData } from 'node:worker_threads';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { ZipWriter } from '../../../disk/zip/zipWriter.ts';
import { JobFiles } from '../jobFiles.ts';

// Packs what a job has fetched, says how far it is, and ends.

/** In milliseconds. */
const reportInterval = 250;

const { job, path }: { job: MultiDownloadJob; path: string } = workerData;
const files = new JobFiles(job);
let packedBytes = 0;
let reportedAt = performance.now();
using zip = new ZipWriter(path, {
  onPacked(length) {
    packedBytes += length;
    // The total keeps counting while reports are held back, so the last number posted may be below
    // the final one.
    if (performance.now() - reportedAt < reportInterval) return;
    reportedAt = performance.now();
    parentPort!.postMessage(packedBytes);
  },
});
for await (const item of files.entries()) {
  zip.add(files.pathOf(item), item.entry.archivePath, item.entry.size);
}
zip.finish();
