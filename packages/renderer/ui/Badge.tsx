/*
 * Draws a small inline label in the colours of its variant. The variant picks its classes from a
 * `cva` table, and the caller's `className` is merged in after them.
 */
import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { outcomeColours } from './outcomes.ts';

/**
 * An icon inside is drawn at size 3 unless its own class sets a `size-`.
 */
const badgeVariants = cva(
  [
    'inline-flex w-fit shrink-0 items-center gap-1 whitespace-nowrap rounded-sm border px-1.5 font-medium text-2xs',
    '[&_svg:not([class*=size-])]:size-3 [&_svg]:shrink-0',
  ],
  {
    variants: {
      variant: {
        default: 'border-transparent bg-accent text-on-accent',
        secondary: 'border-transparent bg-hover text-ink',
        destructive: outcomeColours.danger,
        outline: 'border-line-strong text-muted',
        warning: outcomeColours.warning,
        success: outcomeColours.success,
        info: outcomeColours.info,
      },
    },
    defaultVariants: { variant: 'default' },
  },
);

export type BadgeProps = ComponentProps<'span'> & VariantProps<typeof badgeVariants>;

/** A word or number about the thing beside it. */
export function Badge({ variant, className, ...rest }: BadgeProps) {
  // `cva` fills in a left-out variant for the classes only, so `data-variant` repeats the default,
  // and the two must change together.
  return (
    <span
      data-slot="badge"
      data-variant={variant ?? 'default'}
      className={mergeClassNames(badgeVariants({ variant }), className)}
      {...rest}
    />
  );
}
