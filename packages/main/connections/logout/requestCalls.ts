import { AsyncLocalStorage } from 'node:async_hooks';
import type { AwsClient } from '../session/closeWhenIdle.ts';

/** Throws when the request that is being answered is to make no more calls. */
type CheckGoing = () => void;

const current = new AsyncLocalStorage<CheckGoing | undefined>();

/** These end something, for which it is never too late. */
const endingCommands = /^(Abort|Cancel|Stop)/;

/** Answers a request of the window. All calls of clients with `endWithRequest` that it leads to ask `checkGoing` first. */
export function answerWhileGoing<Reply>(checkGoing: CheckGoing, answer: () => Reply): Reply {
  return current.run(checkGoing, answer);
}

/**
 * Runs to its end what must not stay half done, such as a sign-in, or the removal of what a rename has copied. Whoever
 * signs out waits for it, so it is to be short.
 */
export function uninterrupted<Result>(work: () => Result): Result {
  return current.run(undefined, work);
}

/** Refuses a client's further calls, also repeated ones, as soon as the request that they belong to is to end. */
export function endWithRequest<Client extends AwsClient>(client: Client): Client {
  client.middlewareStack.add(
    (next, { commandName = '' }) =>
      async (args) => {
        if (!endingCommands.test(commandName)) current.getStore()?.();
        return await next(args);
      },
    // Behind the client's own repetition, whose every try comes by here.
    { name: 'corvaneEndWithRequest', step: 'finalizeRequest', priority: 'low' },
  );
  return client;
}
