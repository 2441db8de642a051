import { parentPort } from 'node:worker_threads';
import { FolderWatches } from './folderWatches.ts';
import type { ToWatchThread } from './messages.ts';

// Watches the folders of all profiles, in a thread of its own: to begin with a large one takes seconds.

const watches = new FolderWatches((message) => parentPort?.postMessage(message));
parentPort?.on('message', (message: ToWatchThread) => watches.take(message));
process.on('uncaughtException', (error) => watches.takeUncaught(error));
