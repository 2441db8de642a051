import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** Stands for content that is on its way; its class names give its size. */
export function Skeleton({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      aria-hidden
      data-slot="skeleton"
      className={mergeClassNames(
        'relative h-4 overflow-hidden rounded-sm bg-line/70',
        'after:absolute after:inset-0 after:animate-sweep',
        'after:bg-linear-to-r after:from-transparent after:via-gleam after:to-transparent motion-reduce:after:hidden',
        className,
      )}
      {...rest}
    />
  );
}
