import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { ServerAddress } from '../aws/environment.ts';
import type { BenchServerOptions } from './s3Server.ts';

/** Starts the bench server in a thread of its own, so that it takes no time from those who measure. */
export async function startServerThread(
  options: BenchServerOptions,
): Promise<ServerAddress & AsyncDisposable> {
  const thread = new Worker(new URL('serverWorker.ts', import.meta.url), { workerData: options });
  const [server] = (await once(thread, 'message')) as [ServerAddress];
  return {
    ...server,
    async [Symbol.asyncDispose]() {
      await thread.terminate();
    },
  };
}
