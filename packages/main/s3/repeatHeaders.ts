import { isUtf8 } from 'node:buffer';
import type { HeadObjectCommandOutput } from '@aws-sdk/client-s3';
import type { BuildMiddleware, HttpRequest, Pluggable } from '@smithy/types';

/**
 * Lets a command repeat the headers of another object word for word: also an `Expires` that is no date, such as "0", which
 * the command's own member cannot say, and texts that are not ASCII. Node.js takes each byte of these for a letter, and the
 * AWS SDK would sign the letters in place of the bytes.
 */
export function repeatHeaders<Input extends object, Output extends object>({
  ExpiresString,
}: Pick<HeadObjectCommandOutput, 'ExpiresString'> = {}): Pluggable<Input, Output> {
  const convert =
    (change: (value: string) => string): BuildMiddleware<Input, Output> =>
    (next) =>
    (args) => {
      const { headers } = args.request as HttpRequest;
      for (const [name, value] of Object.entries(headers)) headers[name] = change(value);
      return next(args);
    };
  return {
    applyToStack(stack) {
      stack.add(
        (next) => (args) => {
          if (ExpiresString) (args.request as HttpRequest).headers.expires = ExpiresString;
          return next(args);
        },
        { name: 'corvaneExpires', step: 'build' },
      );
      stack.add(convert(lettersOf), { name: 'corvaneHeaderLetters', step: 'build' });
      // Behind the signing, which leaves its own request to each try.
      stack.add(convert(bytesOf), { name: 'corvaneHeaderBytes', step: 'finalizeRequest', priority: 'low' });
    },
  };
}

const bytesOf = (value: string) => Buffer.from(value).toString('latin1');

function lettersOf(value: string): string {
  const bytes = Buffer.from(value, 'latin1');
  return isUtf8(bytes) && bytes.toString('latin1') === value ? bytes.toString() : value;
}
