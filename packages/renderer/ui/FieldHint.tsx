import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { visibleNode } from './visibleNode.ts';

const tones = { description: 'text-muted', error: 'text-danger', success: 'text-success' };

export interface FieldHintProps extends ComponentProps<'p'> {
  /** An "error" is read out as soon as it appears. */
  variant?: keyof typeof tones;
}

/** The small text under a field. */
export function FieldHint({ variant = 'description', className, children, ...rest }: FieldHintProps) {
  return (
    <p
      data-slot="field-hint"
      data-variant={variant}
      role={variant === 'error' ? 'alert' : undefined}
      className={mergeClassNames('text-pretty text-xs', tones[variant], className)}
      {...rest}
    >
      {visibleNode(children)}
    </p>
  );
}
