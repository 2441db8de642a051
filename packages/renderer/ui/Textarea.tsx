import type { ComponentProps } from 'react';
import { fieldFrame } from './field.ts';
import { mergeClassNames } from './mergeClassNames.ts';

/** A field of several lines, which grows with its text. */
export function Textarea({ className, ...rest }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      className={mergeClassNames(fieldFrame, 'field-sizing-content min-h-16 px-2.5 py-1.5', className)}
      {...rest}
    />
  );
}
