/*
 * Runs the bench server with the options from `workerData` and posts its address once it listens.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { startBenchServer } from './s3Server.ts';

// The thread that `startServerThread` starts.
const { endpoint, region, credentials } = await startBenchServer(workerData);
// Plain data only, since functions such as `stop` cannot be cloned into a message.
parentPort!.postMessage({ endpoint, region, credentials });
