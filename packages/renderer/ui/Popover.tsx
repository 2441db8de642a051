import { Popover as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { floatingSurface } from './floating.ts';
import { mergeClassNames } from './mergeClassNames.ts';

/** A small panel that a button opens: holds the trigger and the content. */
export const Popover = Primitive.Root;
/** The button that opens it; with `asChild`, the caller's own. */
export const PopoverTrigger = Primitive.Trigger;

/** The panel. Give it an `aria-label` or `aria-labelledby`. */
export function PopoverContent({
  className,
  sideOffset = 4,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="popover-content"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={mergeClassNames(
          floatingSurface,
          'max-h-(--radix-popover-content-available-height) w-72 overflow-y-auto p-3 outline-none',
          'origin-(--radix-popover-content-transform-origin)',
          className,
        )}
        {...rest}
      />
    </Primitive.Portal>
  );
}
