/*
 * Renders Radix's separator as a line one pixel thick that fills the width or the height of its
 * place, depending on the orientation.
 */
import { Separator as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** A thin line; read out only when it is not `decorative`. */
export function Separator({
  className,
  orientation = 'horizontal',
  decorative = true,
  ...rest
}: ComponentProps<typeof Primitive.Root>) {
  // `orientation` is needed twice: Radix gets it, and it picks the classes.
  return (
    <Primitive.Root
      data-slot="separator-root"
      orientation={orientation}
      decorative={decorative}
      className={mergeClassNames(
        'shrink-0 bg-line',
        orientation === 'horizontal' ? 'h-px w-full' : 'h-full w-px',
        className,
      )}
      {...rest}
    />
  );
}
