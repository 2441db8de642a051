import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { HttpResponse, Pluggable } from '@smithy/types';
import { codedError } from '../codedError.ts';

/** What a server sends that takes the question for another, and a proxy that asks to sign in. */
const listOrPage = /<(ListBucketResult|html)\b/i;

/**
 * Lets the read of a bucket's setting fail where it is answered with nothing, a list of objects or a web page: to the client,
 * that is a setting without anything in it.
 */
export function refuseOtherAnswers<Input extends object, Output extends object>(): Pluggable<Input, Output> {
  return {
    applyToStack: (stack) =>
      stack.add(
        (next) => async (args) => {
          const result = await next(args);
          const response = result.response as HttpResponse;
          const body = await buffer(response.body);
          if (response.statusCode < 300 && (!body.length || listOrPage.test(body.toString())))
            throw codedError('InvalidResponse', 'The server did not answer with this setting of the bucket.');
          response.body = Readable.from(body);
          return result;
        },
        // Before the client reads it.
        { name: 'corvaneRefuseOtherAnswers', step: 'deserialize', priority: 'low' },
      ),
  };
}
