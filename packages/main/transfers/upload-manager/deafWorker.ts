import { parentPort } from 'node:worker_threads';

/** Stands in tests for an upload worker that runs, but never says that it listens. */
parentPort!.on('message', () => {});
