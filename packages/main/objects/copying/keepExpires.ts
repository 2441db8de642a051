import type { HttpRequest, Pluggable } from '@smithy/types';
import type { ObjectHead } from '../findObject.ts';

/**
 * Lets a command give its object the `Expires` of another one word for word. That may be no date, such as "0", which the
 * command's own member cannot say.
 */
export function keepExpires<Input extends object, Output extends object>({
  ExpiresString,
}: ObjectHead): Pluggable<Input, Output> {
  return {
    applyToStack: (stack) =>
      stack.add(
        (next) => (args) => {
          if (ExpiresString) (args.request as HttpRequest).headers.expires = ExpiresString;
          return next(args);
        },
        { name: 'corvaneExpires', step: 'build' },
      ),
  };
}
