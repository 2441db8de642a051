import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** Marks a button behind which something wants the user. */
export function AttentionDot({ className, ...rest }: ComponentProps<'span'>) {
  return (
    <span
      className={mergeClassNames(
        'absolute top-1 right-1 size-2 rounded-full bg-warning ring-2 ring-canvas',
        className,
      )}
      {...rest}
    />
  );
}
