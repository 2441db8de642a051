import type { ComponentProps } from 'react';
import { fieldFrame } from './field.ts';
import { mergeClassNames } from './mergeClassNames.ts';

/** A field of one line. */
export function Input({ className, type = 'text', ...rest }: ComponentProps<'input'>) {
  return (
    <input
      type={type}
      data-slot="input"
      className={mergeClassNames(
        fieldFrame,
        // With these, the wheel changes a number in place of scrolling.
        '[&::-webkit-inner-spin-button]:hidden',
        'h-control px-2.5 [&[readonly]]:bg-canvas file:mr-3 file:h-full file:border-0 file:bg-transparent file:font-medium file:text-ink',
        className,
      )}
      {...rest}
    />
  );
}
