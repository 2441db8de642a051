import type {
  EventDeclaration,
  InputOf,
  ReplyOf,
  RequestDeclaration,
  Requests,
} from '@corvane/bridge/declare.ts';
import type { Page, RequestEvent, RequestRegistry } from '@corvane/shell';

/** Answers a request. The input is what the window sent, and nobody has checked it; `event` tells who asks. */
export type Handler<Input, Reply> = (input: Input, event: RequestEvent) => Reply | Promise<Reply>;

/** One handler for each request of a topic, under the same names. */
export type Handlers<Topic extends Requests> = {
  readonly [Name in keyof Topic]: Handler<InputOf<Topic[Name]>, ReplyOf<Topic[Name]>>;
};

/**
 * Registers the handlers of a whole topic: `registerHandlers(registry, uploadRequests)({ … })`. In one call the
 * checker would still be looking for the topic's type, and take a reply's `success: true` for any boolean.
 */
export function registerHandlers<Topic extends Requests>(registry: RequestRegistry, topic: Topic) {
  return (handlers: Handlers<Topic>): void => {
    for (const [name, { channel }] of Object.entries(topic)) {
      registry.handle(channel, (event, input) => handlers[name as keyof Topic](input as never, event));
    }
  };
}

/** Registers the handler of one request, for a topic that is served in parts. */
export function registerHandler<Input, Reply>(
  registry: RequestRegistry,
  { channel }: RequestDeclaration<never[], Input, Reply>,
) {
  return (handler: Handler<Input, Reply>): void =>
    registry.handle(channel, (event, input) => handler(input as Input, event));
}

/** Pushes an event to a window's page; nothing happens when there is none. */
export function push<Payload>(
  page: Pick<Page, 'send'> | null | undefined,
  { channel }: EventDeclaration<Payload>,
  payload: NoInfer<Payload>,
): void {
  page?.send(channel, payload);
}
