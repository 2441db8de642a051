import { parentPort, workerData } from 'node:worker_threads';
import { startBenchServer } from './s3Server.ts';

// Runs the server in a thread of its own, so that it takes no time from those who measure.
const { endpoint, region, credentials } = await startBenchServer(workerData);
parentPort!.postMessage({ endpoint, region, credentials });
