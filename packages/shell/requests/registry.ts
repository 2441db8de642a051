import type { RequestEvent } from '../windows/page.ts';

export type Handler = (event: RequestEvent, input: unknown) => unknown;

/** Answers the requests of the windows that it is given to: one handler a channel. */
export class RequestRegistry {
  readonly #handlers = new Map<string, Handler>();

  /**
   * Registers the handler of a channel; a second one is refused. A guard may put a function of its own in this
   * place, which wraps each handler before it passes it on.
   */
  handle = (channel: string, handler: Handler): void => {
    if (this.#handlers.has(channel)) throw new Error(`A handler for "${channel}" is registered already.`);
    this.#handlers.set(channel, handler);
  };

  /** Takes a channel's handler away, so that it can be registered anew. */
  remove(channel: string): void {
    this.#handlers.delete(channel);
  }

  has(channel: string): boolean {
    return this.#handlers.has(channel);
  }

  /** Settles with the handler's reply; what the handler throws is the request's failure. */
  async answer(event: RequestEvent, input: unknown): Promise<unknown> {
    const handler = this.#handlers.get(event.channel);
    if (!handler) throw new Error(`Nothing answers "${event.channel}".`);
    return handler(event, input);
  }
}

/** Answers nothing: the registry of a window that has none. */
export const noRequests = new RequestRegistry();
