/** Whether a request changes anything at AWS: changes are refused on a read-only profile. */
export type Effect = 'reads' | 'changes';

/** One request of the window: its channel, what it does, and the types of its input and reply. */
export interface RequestDeclaration<Args extends unknown[] = never[], Input = unknown, Reply = unknown> {
  readonly channel: string;
  readonly effect: Effect;
  /** Makes the one value that is sent from the member's arguments. */
  readonly pack: (...args: Args) => Input;
  /** Only for the type checker: the reply's type; never set. */
  readonly reply?: Reply;
}

/** A topic's requests by the names that they have on `api`. */
export type Requests = Record<string, RequestDeclaration>;

/** Declares a request without input; arguments given all the same are dropped. */
export function ask<Reply = unknown>(
  channel: string,
  effect: Effect,
): RequestDeclaration<[], undefined, Reply> {
  return { channel, effect, pack: () => undefined };
}

/** Declares a request that passes its one argument on as it is. */
export function request<Input = unknown, Reply = unknown>(
  channel: string,
  effect: Effect,
): RequestDeclaration<[input: Input], Input, Reply> {
  return { channel, effect, pack: (input) => input };
}

/** Declares a request that makes its input from its arguments. */
export function packed<Args extends unknown[], Input, Reply = unknown>(
  channel: string,
  effect: Effect,
  pack: (...args: Args) => Input,
): RequestDeclaration<Args, Input, Reply> {
  return { channel, effect, pack };
}

/** The window's side of a topic: a function for each declared request. */
export type Client<Topic extends Requests> = {
  readonly [Name in keyof Topic]: Topic[Name] extends RequestDeclaration<infer Args, unknown, infer Reply>
    ? (...args: Args) => Promise<Reply>
    : never;
};

/** The value that a request carries to its handler. */
export type InputOf<Declaration> =
  Declaration extends RequestDeclaration<never[], infer Input, unknown> ? Input : never;

/** The reply that a request's handler owes. */
export type ReplyOf<Declaration> =
  Declaration extends RequestDeclaration<never[], unknown, infer Reply> ? Reply : never;

/** One kind of event that the main process pushes to the window, with one value. */
export interface EventDeclaration<Payload = unknown> {
  readonly channel: string;
  /** Only for the type checker: the payload's type; never set. */
  readonly payload?: Payload;
}

/** A topic's events by the names of their subscription members on `api`. */
export type Events = Record<string, EventDeclaration>;

/** Declares an event. */
export function event<Payload = unknown>(channel: string): EventDeclaration<Payload> {
  return { channel };
}

/** The window's side of a topic's events: each member subscribes and answers how to end the subscription. */
export type Subscriptions<Topic extends Events> = {
  readonly [Name in keyof Topic]: Topic[Name] extends EventDeclaration<infer Payload>
    ? (callback: (payload: Payload) => void) => () => void
    : never;
};
