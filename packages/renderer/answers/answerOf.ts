/** What a request answers once it was done. */
export type Answer<Reply> = Exclude<Reply, { success: false }>;

/** What it answers when it was not. */
export type Refusal<Reply> = Extract<Reply, { success: false }>;

/**
 * Says why a request was not done: a text for replies that give no reason, or a function that makes the whole sentence
 * of the reply.
 */
export type Reason<Reply> = string | ((reply: Refusal<Reply>) => string);

/** A request that was answered, but not done. The code and the reply are for what depends on the reason. */
export class RequestFailure<Reply = unknown> extends Error {
  override readonly name = 'RequestFailure';
  readonly code: string | undefined;
  readonly reply: Refusal<Reply>;

  constructor(reply: Refusal<Reply>, reason: Reason<Reply>) {
    const { error, code } = reply as { error?: string; code?: string };
    super(typeof reason === 'function' ? reason(reply) : error || reason);
    this.code = code;
    this.reply = reply;
  }
}

/**
 * The answer of a request that was done; otherwise it fails with a `RequestFailure`. A run over many objects was done, also
 * if its answer names some that failed.
 */
export async function answerOf<Reply>(
  request: Promise<Reply>,
  reason: Reason<Reply> = '',
): Promise<Answer<Reply>> {
  const reply = await request;
  const { success, failed } = Object(reply);
  if (success === false && !Array.isArray(failed)) throw new RequestFailure(reply as Refusal<Reply>, reason);
  return reply as Answer<Reply>;
}
