import { AsyncLocalStorage } from 'node:async_hooks';
import type { HttpRequest } from '@smithy/types';
import type { AwsClient } from '../session/closeWhenIdle.ts';

const current = new AsyncLocalStorage<AbortSignal | undefined>();

/** These end something, for which it is never too late. */
const endingCommands = /^(Abort|Cancel|Stop)/;

/** Answers a request of the window. Once the signal is aborted, clients with `endWithRequest` make no call for it. */
export function answerUntil<Reply>(signal: AbortSignal, answer: () => Reply): Reply {
  return current.run(signal, answer);
}

/**
 * Runs to its end what must not stay half done, such as a sign-in, or the removal of what a rename has copied. Whoever
 * signs out waits for it, so it is to be short.
 */
export function uninterrupted<Result>(work: () => Result): Result {
  return current.run(undefined, work);
}

/**
 * Refuses a client's further calls, also repeated ones, as soon as the request that they belong to is to end. One that is
 * under way is waited for, unless it only reads.
 */
export function endWithRequest<Client extends AwsClient>(client: Client): Client {
  client.middlewareStack.add(
    (next, { commandName = '' }) =>
      async (args) => {
        const signal = endingCommands.test(commandName) ? undefined : current.getStore();
        signal?.throwIfAborted();
        const reply = next(args);
        const isReading = ['GET', 'HEAD'].includes((args.request as HttpRequest).method);
        return await (signal && isReading ? unlessAborted(signal, reply) : reply);
      },
    // Behind the client's own repetition, whose every try comes by here.
    { name: 'corvaneEndWithRequest', step: 'finalizeRequest', priority: 'low' },
  );
  return client;
}

async function unlessAborted<Reply>(signal: AbortSignal, reply: Promise<Reply>): Promise<Reply> {
  const stopped = Promise.withResolvers<never>();
  const stop = () => stopped.reject(signal.reason);
  signal.addEventListener('abort', stop);
  try {
    return await Promise.race([reply, stopped.promise]);
  } finally {
    signal.removeEventListener('abort', stop);
  }
}
