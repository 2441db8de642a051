import type { Pluggable } from '@smithy/types';

/**
 * Lets a command look again before the client repeats it by itself: the try before may have done its work, and others may
 * have written since. What the look throws ends the command. Servers other than AWS may overlook a write's own conditions.
 */
export function lookBeforeRepeating<Input extends object, Output extends object>(
  look: () => Promise<unknown>,
): Pluggable<Input, Output> {
  return lookBeforeSending(async (isRepeated) => isRepeated && (await look()));
}

/** Lets a command look before each try: a client that waits for the network or for new keys may send it hours later. */
export function lookBeforeSending<Input extends object, Output extends object>(
  look: (isRepeated: boolean) => Promise<unknown>,
): Pluggable<Input, Output> {
  let isRepeated = false;
  return {
    applyToStack: (stack) =>
      stack.add(
        (next) => async (args) => {
          await look(isRepeated);
          isRepeated = true;
          return await next(args);
        },
        // Behind the client's repetition, where every try comes by.
        { name: 'corvaneLookBeforeRepeating', step: 'finalizeRequest', priority: 'low' },
      ),
  };
}
