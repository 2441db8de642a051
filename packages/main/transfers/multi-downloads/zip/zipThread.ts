import { workerData } from 'node:worker_threads';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { JobFiles } from '../jobFiles.ts';
import { ZipWriter } from './zipWriter.ts';

// Packs what a job has fetched, and ends.

const { job, path }: { job: MultiDownloadJob; path: string } = workerData;
const files = new JobFiles(job);
using zip = new ZipWriter(path);
for await (const item of files.entries()) {
  zip.add(files.pathOf(item), item.entry.archivePath, item.entry.size);
}
zip.finish();
