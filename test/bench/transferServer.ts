import { once } from 'node:events';
import type { IncomingMessage } from 'node:http';
import { Worker } from 'node:worker_threads';
import type { ServerAddress } from '../aws/environment.ts';
import { readRequest } from '../aws/request.ts';
import type { Certificate } from '../support/certificates.ts';
import { answer, makeStorage } from './answer.ts';
import type { BucketContent } from './bucket.ts';
import type { Content } from './content.ts';
import type { Reply } from './send.ts';

/** What a thread tells of a request: its head, and its body if that is needed for the answer. */
export interface Asked {
  id: number;
  message: Pick<IncomingMessage, 'method' | 'url' | 'headers' | 'headersDistinct'>;
  body: Content;
}

export interface Answered {
  id: number;
  reply: Reply;
}

/** Only Linux shares a port's connections out among those who listen on it. */
const threadCount = process.platform === 'linux' ? 4 : 1;

export interface TransferServerOptions {
  /** For "localhost". With it the server speaks HTTPS. */
  certificate?: Certificate | undefined;
  /** In milliseconds. Each answer comes so much later, as from a storage far away. */
  delay?: number | undefined;
}

/**
 * Starts the bench server in a form for large transfers. Threads of its own move the bytes and throw them away: of an
 * uploaded object it knows the size alone, and whoever reads it gets any bytes. This thread only keeps the books.
 */
export async function startTransferServer(
  buckets: Record<string, BucketContent>,
  { certificate, delay = 0 }: TransferServerOptions = {},
): Promise<ServerAddress & AsyncDisposable> {
  const storage = makeStorage({ buckets });
  const threads: Worker[] = [];
  let port = 0;
  for (let count = 0; count < threadCount; count += 1) {
    const thread = new Worker(new URL('transferThread.ts', import.meta.url), {
      workerData: { certificate, delay, port, reusePort: threadCount > 1 },
    });
    threads.push(thread);
    [port] = (await once(thread, 'message')) as [number];
    thread.on('message', async ({ id, message, body }: Asked) => {
      // All that is ever read of a message.
      const head = message as IncomingMessage;
      const content = body instanceof Uint8Array ? Buffer.from(body) : body;
      const reply = await answer(storage, readRequest(head), head, content);
      thread.postMessage({ id, reply } satisfies Answered);
    });
  }
  return {
    endpoint: certificate ? `https://localhost:${port}` : `http://127.0.0.1:${port}`,
    region: storage.region,
    credentials: storage.credentials,
    async [Symbol.asyncDispose]() {
      await Promise.all(threads.map((thread) => thread.terminate()));
    },
  };
}
