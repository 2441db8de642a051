import type { HttpResponse, Pluggable } from '@smithy/types';

/**
 * For requests that ask for a part of an object, which is never longer than so many bytes. A server that does not know it
 * would answer with the object itself, which no memory has room for: that is not read, and the request fails.
 */
export function refuseLongReply<Input extends object, Output extends object>(
  longest: number,
  failure: () => Error,
): Pluggable<Input, Output> {
  return {
    applyToStack: (stack) =>
      stack.add(
        (next) => async (args) => {
          const result = await next(args);
          const { headers, body } = result.response as HttpResponse;
          if (Number(headers['content-length']) > longest) {
            body.destroy();
            throw failure();
          }
          return result;
        },
        // Before the client reads it.
        { name: 'corvaneRefuseLongReply', step: 'deserialize', priority: 'low' },
      ),
  };
}
