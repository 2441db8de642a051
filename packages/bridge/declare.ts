/**
 * What a request does at AWS, by which the read-only guard judges it. One that `reads` changes nothing there, though
 * it may on this computer. One that `changes` something is refused on a read-only profile, before its handler runs.
 * One that only `stops` what such a request has started is recorded like it, but never refused. A `checked` one may
 * change something too, but its handler must ask the guard, as only it knows what changes and for which profile.
 */
export type Effect = 'reads' | 'changes' | 'stops' | 'checked';

/** What comes in place of a reply when a read-only profile refuses a change. */
export interface ReadOnlyRefusal {
  success: false;
  allowed: false;
  code: 'READ_ONLY_PROFILE';
  error: string;
}

/** One request of the window: its channel, what it does, and the types of its input and reply. */
export interface RequestDeclaration<
  Args extends unknown[] = never[],
  Input = unknown,
  Reply = unknown,
  Refusal = unknown,
> {
  readonly channel: string;
  readonly effect: Effect;
  /** Makes the one value that is sent from the member's arguments. */
  readonly pack: (...args: Args) => Input;
  /** Only for the type checker: what the handler answers, and what the guard may answer in its place; never set. */
  readonly answers?: { reply: Reply; refusal: Refusal };
}

/** A topic's requests by the names that they have on `api`. */
export type Requests = Record<string, RequestDeclaration>;

type Open<Args extends unknown[], Input, Reply> = RequestDeclaration<Args, Input, Reply, never>;
type Guarded<Args extends unknown[], Input, Reply> = RequestDeclaration<Args, Input, Reply, ReadOnlyRefusal>;

/** Declares a request without input; arguments given all the same are dropped. */
export function ask<Reply>(channel: string, effect: 'changes'): Guarded<[], undefined, Reply>;
export function ask<Reply>(channel: string, effect: Effect): Open<[], undefined, Reply>;
export function ask(channel: string, effect: Effect) {
  return { channel, effect, pack: () => undefined };
}

/** Declares a request that passes its one argument on as it is. */
export function request<Input, Reply>(
  channel: string,
  effect: 'changes',
): Guarded<[input: Input], Input, Reply>;
export function request<Input, Reply>(channel: string, effect: Effect): Open<[input: Input], Input, Reply>;
export function request(channel: string, effect: Effect) {
  return { channel, effect, pack: (input: unknown) => input };
}

/** Declares a request that makes its input from its arguments. `reply<Type>()` names the type of its reply. */
export function packed<Args extends unknown[], Input, Reply>(
  channel: string,
  effect: 'changes',
  pack: (...args: Args) => Input,
  reply?: Reply,
): Guarded<Args, Input, Reply>;
export function packed<Args extends unknown[], Input, Reply>(
  channel: string,
  effect: Effect,
  pack: (...args: Args) => Input,
  reply?: Reply,
): Open<Args, Input, Reply>;
export function packed(channel: string, effect: Effect, pack: (...args: never[]) => unknown) {
  return { channel, effect, pack };
}

/** Stands for a reply's type where the other types follow from a function. */
export function reply<Reply>(): Reply | undefined {
  return undefined;
}

/** For `packed`: sends the one argument, or an empty record when it is missing or null. */
export function orEmpty<Options>(options?: Options | null): Options | Record<string, never> {
  return options ?? {};
}

/** The window's side of a topic: a function for each declared request. */
export type Client<Topic extends Requests> = {
  readonly [Name in keyof Topic]: Topic[Name] extends RequestDeclaration<
    infer Args,
    unknown,
    infer Reply,
    infer Refusal
  >
    ? (...args: Args) => Promise<Reply | Refusal>
    : never;
};

/** The value that a request carries to its handler. */
export type InputOf<Declaration> =
  Declaration extends RequestDeclaration<never[], infer Input> ? Input : never;

/** The reply that a request's handler owes. */
export type ReplyOf<Declaration> =
  Declaration extends RequestDeclaration<never[], unknown, infer Reply> ? Reply : never;

/** One kind of event that the main process pushes to the window, with one value. */
export interface EventDeclaration<Payload = unknown> {
  readonly channel: string;
  /** Only for the type checker: the payload's type; never set. */
  readonly payload?: Payload;
}

/** The value that an event brings. */
export type PayloadOf<Declaration> = Declaration extends EventDeclaration<infer Payload> ? Payload : never;

/** A topic's events by the names of their subscription members on `api`. */
export type Events = Record<string, EventDeclaration>;

/** Declares an event. */
export function event<Payload>(channel: string): EventDeclaration<Payload> {
  return { channel };
}

/** Ends a subscription; calling it again does nothing. */
export type Unsubscribe = () => void;

/** The window's side of a topic's events: each member subscribes a callback to one kind of event. */
export type Subscriptions<Topic extends Events> = {
  readonly [Name in keyof Topic]: Topic[Name] extends EventDeclaration<infer Payload>
    ? (callback: (payload: Payload) => void) => Unsubscribe
    : never;
};
