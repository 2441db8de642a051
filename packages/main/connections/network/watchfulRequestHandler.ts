import { NodeHttpHandler, type NodeHttpHandlerOptions } from '@smithy/node-http-handler';
import { endStandstill, type Pace } from './endStandstill.ts';

type Handle = NodeHttpHandler['handle'];
type Request = Parameters<Handle>[0];

/** In seconds. Three attempts are made. */
const longestConnecting = 10;

export interface WatchfulOptions
  extends Pick<NodeHttpHandlerOptions, 'httpAgent' | 'httpsAgent' | 'socketTimeout'> {
  /** How fast listings and other descriptions must come at least. */
  pace?: Pace;
}

/** Sends the requests of the AWS SDK's clients, and gives up on a server that is gone. */
export class WatchfulRequestHandler extends NodeHttpHandler {
  readonly #pace: Pace | undefined;

  constructor({ pace, ...options }: WatchfulOptions = {}) {
    super({ ...options, connectionTimeout: longestConnecting * 1000 });
    this.#pace = pace;
  }

  override async handle(...[request, options = {}]: Parameters<Handle>): ReturnType<Handle> {
    const seconds = longestSilence(request);
    if (!seconds) return await this.#handleStandstill(request, options);
    const late = new AbortController();
    const timer = setTimeout(() => late.abort(), seconds * 1000);
    const signals = [late.signal, options.abortSignal as AbortSignal | undefined].filter((each) => !!each);
    try {
      const reply = await super.handle(request, { ...options, abortSignal: AbortSignal.any(signals) });
      if (isDescription(request)) endStandstill(reply.response.body, this.#pace);
      return reply;
    } catch (error) {
      throw late.signal.aborted ? unanswered(seconds) : error;
    } finally {
      clearTimeout(timer);
    }
  }

  /** For a request that takes what time it needs, unless nothing moves on its connection for `socketTimeout`. */
  async #handleStandstill(...[request, options]: Parameters<Handle>): ReturnType<Handle> {
    try {
      return await super.handle(request, options);
    } catch (error) {
      const [, milliseconds] = /timed out after (\d+) ms of inactivity/.exec(String(error)) ?? [];
      throw milliseconds ? unanswered(Number(milliseconds) / 1000) : error;
    }
  }
}

function unanswered(seconds: number): Error {
  // Named `code`, it would make the SDK send the request twice more, and the user wait three times as long.
  const Code = 'TimeoutError';
  return Object.assign(new Error(`The server did not answer within ${seconds} seconds.`), { Code });
}

/** What the query of a request can name that has to do with content. Anything else is a setting, such as tags. */
const aboutContent = /^(x-id|uploads|uploadId|partNumber|select|select-type)$/;

/** What a bad line still sends, in bytes per second. Some settings are as long as 2 MB. */
const slowestSending = 5000;

/**
 * How long a server may take to begin its answer, in seconds. Whatever it needs for what brings, copies or joins
 * content: that can take many minutes, and not all servers say meanwhile that they are at it.
 */
function longestSilence({ method, query, headers }: Request): number | undefined {
  if (method === 'GET' || method === 'HEAD') return 30;
  // Some servers delete a thousand objects one after the other.
  if (method === 'DELETE' || 'delete' in query) return 300;
  if (Object.keys(query).some((name) => !aboutContent.test(name))) {
    return 30 + Math.floor(Number(headers['content-length'] ?? 0) / slowestSending);
  }
  return undefined;
}

/** Whether the answer is read at once and as a whole, unlike content: the user may pause a download. */
function isDescription({ method, query }: Request): boolean {
  return method === 'GET' && query['x-id'] !== 'GetObject';
}
