import { ScrollArea as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** Scrolls what is higher than it. */
export function ScrollArea({ className, children, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="scroll-area"
      className={mergeClassNames('relative overflow-hidden', className)}
      {...rest}
    >
      <Primitive.Viewport
        data-slot="scroll-area-viewport"
        // The primitive lays the content out as a table, in which long lines are never cut.
        className="size-full rounded-[inherit] focus-visible:-outline-offset-2 [&>div]:block!"
      >
        {children}
      </Primitive.Viewport>
      <ScrollBar />
      <Primitive.Corner />
    </Primitive.Root>
  );
}

/** The bar at the area's right or lower edge. */
export function ScrollBar({
  className,
  orientation = 'vertical',
  ...rest
}: ComponentProps<typeof Primitive.Scrollbar>) {
  return (
    <Primitive.Scrollbar
      data-slot="scroll-area-scrollbar"
      orientation={orientation}
      className={mergeClassNames(
        'flex touch-none select-none p-0.5',
        orientation === 'vertical' ? 'h-full w-2' : 'h-2 flex-col',
        className,
      )}
      {...rest}
    >
      <Primitive.Thumb
        data-slot="scroll-area-thumb"
        className="relative flex-1 rounded-full bg-line-strong hover:bg-muted"
      />
    </Primitive.Scrollbar>
  );
}
