import { Label as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** Names a field: around it, or bound to its id. */
export function Label({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="label"
      className={mergeClassNames('flex items-center gap-2 font-medium text-sm', className)}
      {...rest}
    />
  );
}
