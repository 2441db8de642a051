/*
 * Draws Radix's slider with a single thumb; the value, its limits and the handlers pass through
 * `rest` to the root.
 */
import { Slider as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** A number that is set by where the thumb stands between the least and the most. */
export function Slider({ className, 'aria-label': label, ...rest }: ComponentProps<typeof Primitive.Root>) {
  // The label is taken out of `rest` because the thumb is the element with the role `slider` and
  // the focus; on the root it would not name what a screen reader lands on.
  return (
    <Primitive.Root
      data-slot="slider"
      className={mergeClassNames(
        'relative flex h-5 w-full touch-none select-none items-center data-disabled:opacity-40',
        className,
      )}
      {...rest}
    >
      <Primitive.Track className="relative h-1 w-full grow overflow-hidden rounded-full bg-line-strong">
        <Primitive.Range className="absolute h-full bg-accent" />
      </Primitive.Track>
      <Primitive.Thumb
        aria-label={label}
        className="block size-4 rounded-full border border-accent bg-surface transition-colors hover:bg-hover"
      />
    </Primitive.Root>
  );
}
