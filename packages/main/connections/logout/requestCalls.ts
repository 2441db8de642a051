import { AsyncLocalStorage } from 'node:async_hooks';
import { addAbortSignal, Readable } from 'node:stream';
import type { AwsClient } from '../session/closeWhenIdle.ts';

const current = new AsyncLocalStorage<RequestEnd | undefined>();

/** These end something, for which it is never too late. */
const endingCommands = /^(Abort|Cancel|Stop)/;

const readingCommands = /^(Get|Head|List|Select)/;

/** What brings, copies, joins or deletes content: that can take long, and leaves something behind when nobody waits for it. */
const longCommands =
  /^((Put|Copy|Delete)Objects?|UploadPart(Copy)?|(Create|Complete)MultipartUpload)Command$/;

/** How long a call may go on after the end of its request, in milliseconds. A logout waits for half a minute. */
function lastMomentOf(commandName: string): number {
  if (readingCommands.test(commandName)) return 0;
  // Servers answer all others at once.
  return longCommands.test(commandName) ? 20_000 : 1000;
}

/** Ends the calls to AWS of one request of the window. */
export class RequestEnd {
  readonly #controller = new AbortController();
  /** Fails once somebody else has signed in than the request works for. */
  checkSignIn = () => {};

  get signal(): AbortSignal {
    return this.#controller.signal;
  }

  /** From now on its calls fail with this reason. */
  end(reason: unknown): void {
    this.#controller.abort(reason);
  }

  /** Ends a request that works for somebody who is not signed in any more. */
  onSignInChanged(): void {
    try {
      this.checkSignIn();
    } catch (reason) {
      this.end(reason);
    }
  }
}

/** Answers a request of the window. Once that has ended, clients with `endWithRequest` make no call for it. */
export function answerUntil<Reply>(end: RequestEnd, answer: () => Reply): Reply {
  return current.run(end, answer);
}

/** The end of the request that is being answered here; none in the background, and in what is `uninterrupted`. */
export function endOfRequest(): RequestEnd | undefined {
  return current.getStore();
}

/**
 * Runs to its end what must not stay half done, such as a sign-in, or the removal of what a rename has copied. Whoever
 * signs out waits for it, so it is to be short.
 */
export function uninterrupted<Result>(work: () => Result): Result {
  return current.run(undefined, work);
}

/**
 * Refuses a client's further calls, also repeated ones, as soon as the request that they belong to is to end. What is under
 * way then is waited for as long as its kind may take.
 */
export function endWithRequest<Client extends AwsClient>(client: Client): Client {
  const signalFor = (commandName = '') =>
    endingCommands.test(commandName) ? undefined : endOfRequest()?.signal;
  client.middlewareStack.add(
    (next, { commandName = '' }) =>
      async (args) => {
        const signal = signalFor(commandName);
        signal?.throwIfAborted();
        const reply = next(args);
        if (!signal) return await reply;
        const answer = await unlessEnded(signal, reply, lastMomentOf(commandName));
        endReading(signal, answer);
        return answer;
      },
    // Around the client's own repetition, which may pause for seconds between two tries.
    { name: 'corvaneEndWithRequest', step: 'initialize' },
  );
  client.middlewareStack.add(
    (next, { commandName }) =>
      async (args) => {
        signalFor(commandName)?.throwIfAborted();
        return await next(args);
      },
    // Behind it, where every try comes by.
    { name: 'corvaneRefuseTries', step: 'finalizeRequest', priority: 'low' },
  );
  return client;
}

async function unlessEnded<Reply extends { response: unknown }>(
  signal: AbortSignal,
  reply: Promise<Reply>,
  lastMoment: number,
): Promise<Reply> {
  const ended = Promise.withResolvers<never>();
  let timer: NodeJS.Timeout | undefined;
  const end = () => {
    if (lastMoment) timer = setTimeout(() => ended.reject(unanswered(signal.reason)), lastMoment);
    else ended.reject(signal.reason);
  };
  signal.addEventListener('abort', end);
  try {
    return await Promise.race([reply, ended.promise]);
  } catch (error) {
    // Nobody would read an answer that still comes, and its connection would stay open for ever.
    reply.then(({ response }) => (response as { body: Readable }).body.destroy()).catch(() => {});
    throw error;
  } finally {
    signal.removeEventListener('abort', end);
    clearTimeout(timer);
  }
}

/** Breaks off what somebody still reads of an answer once its request is to end. */
function endReading(signal: AbortSignal, { response, output }: { response: unknown; output: object }): void {
  const { body } = response as { body?: unknown };
  // The client may check the content on the way, in a stream that hears of no error.
  for (const stream of new Set([body, ...Object.values(output)])) {
    if (stream instanceof Readable && !stream.readableEnded) addAbortSignal(signal, stream);
  }
}

/** The reason why a change was left to itself. */
function unanswered({ name, code, message }: Error & { code?: string }): Error {
  const addition = 'The server had not answered yet: this change may still be made.';
  return Object.assign(new Error(`${message} ${addition}`), { name, code });
}
