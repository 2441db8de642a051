import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { HttpResponse, Pluggable } from '@smithy/types';
import { otherAnswer } from './readSetting.ts';

/** What a server sends that takes the question for another, and a proxy that asks to sign in. */
const listOrPage = /<(ListBucketResult|html)\b/i;

/**
 * For settings of a bucket that can be empty, as a list of objects, a web page or no text at all is to the client: with one of
 * these, the command fails. "No Content" is the answer of some servers for a bucket without the setting.
 */
export function refuseListOrPage<Input extends object, Output extends object>(): Pluggable<Input, Output> {
  return lookAtReply(async (response) => {
    const body = await buffer(response.body);
    const isEmpty = response.statusCode === 200 && !body.length;
    if (isEmpty || (response.statusCode < 300 && listOrPage.test(body.toString())))
      throw otherAnswer('this setting of the bucket');
    response.body = Readable.from(body);
  });
}

/**
 * For commands that ask for a part of an object, which is never longer than so many bytes. A server that does not know it
 * would answer with the object itself, which no memory has room for: that is not read, and the command fails.
 */
export function refuseLongReply<Input extends object, Output extends object>(
  longest: number,
  failure: () => Error,
): Pluggable<Input, Output> {
  return lookAtReply(({ headers, body }) => {
    if (Number(headers['content-length']) > longest) {
      body.destroy();
      throw failure();
    }
  });
}

/** Looks at what has come before the client reads it. */
export function lookAtReply<Input extends object, Output extends object>(
  look: (response: HttpResponse) => unknown,
): Pluggable<Input, Output> {
  return {
    applyToStack: (stack) =>
      stack.add(
        (next) => async (args) => {
          const result = await next(args);
          await look(result.response as HttpResponse);
          return result;
        },
        { name: 'corvaneLookAtReply', step: 'deserialize', priority: 'low' },
      ),
  };
}
