/*
 * Runs uploads in a worker thread, passing each message from the main process to one UploadRuns.
 * After a wake-up it breaks connections off so that requests are repeated. "ready" goes out once
 * it listens.
 */
import { parentPort } from 'node:worker_threads';
import { onWakeUp } from '../../async/onWakeUp.ts';
import { hardenDefaultTrustStore } from '../../connections/index.ts';
import type { FromUploadWorker } from './messages.ts';
import { UploadRuns } from './uploads.ts';

/** The program of the thread in which uploads run. */
hardenDefaultTrustStore();
const uploads = new UploadRuns(post);
parentPort?.on('message', (message) => uploads.hear(message));
onWakeUp(() => uploads.reconnect());
post({ type: 'ready' });

function post(message: FromUploadWorker): void {
  if (!parentPort) throw new Error('Upload worker has no parent port');
  parentPort.postMessage(message);
}
