import { finished, type Readable } from 'node:stream';
import type { Client } from '@smithy/types';

// biome-ignore lint/suspicious/noExplicitAny: the clients of all AWS services, whatever they take and answer.
export type AwsClient = Pick<Client<any, any, any>, 'destroy' | 'middlewareStack'>;

/**
 * Answers a function that closes a client's connections, but not under a running request: the client's own
 * `destroy` breaks off downloads and lets all other requests be sent a second time.
 */
export function closeWhenIdle(client: AwsClient): () => void {
  let running = 0;
  let closing = false;
  const closeIfIdle = () => {
    if (!closing || running > 0) return;
    try {
      client.destroy();
    } catch {
      // Its connections then end when the server closes them.
    }
  };
  const ended = () => {
    running--;
    closeIfIdle();
  };
  client.middlewareStack.add(
    (next) => async (args) => {
      running++;
      try {
        const result = await next(args);
        // A download runs on until its body has been read.
        finished((result.response as { body: Readable }).body, ended);
        return result;
      } catch (error) {
        ended();
        throw error;
      }
    },
    { name: 'corvaneCloseWhenIdle', step: 'deserialize', priority: 'low' },
  );
  return () => {
    closing = true;
    closeIfIdle();
  };
}
