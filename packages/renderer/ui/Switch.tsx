/*
 * Styles Radix's switch, a track with a thumb in it; both take their look from the `data-state`
 * that Radix sets on them.
 */
import { Switch as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** Turns something on or off at once. */
export function Switch({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  // The thumb's way has to match the track: with Tailwind's default sizes, 32 pixels less 2 of
  // border, 4 of padding and 12 of thumb leave 14, which is `translate-x-3.5`.
  return (
    <Primitive.Root
      data-slot="switch"
      className={mergeClassNames(
        'inline-flex h-4.5 w-8 shrink-0 items-center rounded-full border border-muted bg-surface p-0.5',
        'transition-colors hover:border-ink',
        'data-[state=checked]:border-accent data-[state=checked]:bg-accent aria-invalid:border-danger aria-invalid:outline-danger',
        'disabled:cursor-not-allowed disabled:opacity-40',
        className,
      )}
      {...rest}
    >
      <Primitive.Thumb
        data-slot="switch-thumb"
        className="size-3 rounded-full bg-muted transition-[translate,background-color] data-[state=checked]:translate-x-3.5 data-[state=checked]:bg-on-accent"
      />
    </Primitive.Root>
  );
}
