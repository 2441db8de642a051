/** What a thread can be asked for, by name. `tell` hands over news while it works on the answer. */
export type Answers = Record<string, (input: never, tell: (news: unknown) => void) => unknown>;

export interface Question {
  name: string;
  input: unknown;
}

/** An error's own members are lost on the way between threads unless they go by themselves. */
export type FromAnsweringThread =
  | { type: 'news'; news: unknown }
  | { type: 'answer'; answer: unknown }
  | { type: 'failure'; error: unknown; members: object };
