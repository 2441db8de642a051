import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

/** The keys that do the same, as in "Ctrl K". */
export function KeyHint({ className, ...rest }: ComponentProps<'kbd'>) {
  return (
    <kbd
      data-slot="key-hint"
      className={mergeClassNames(
        'inline-flex h-5 shrink-0 items-center rounded-sm border border-line-strong px-1 font-sans text-2xs text-muted',
        className,
      )}
      {...rest}
    />
  );
}
