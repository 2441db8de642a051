/*
 * Draws a bar whose filled part is as wide as the track and is shifted left by the share still to
 * do. One clamped number feeds both the primitive's value and the shift, so what is announced and
 * what is seen agree.
 */
import { Progress as Primitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';

const colours = {
  default: 'bg-accent',
  success: 'bg-success',
  warning: 'bg-warning',
  danger: 'bg-danger',
};

interface ProgressProps extends ComponentProps<typeof Primitive.Root> {
  variant?: keyof typeof colours;
  indicatorClassName?: string;
}

/** How much of some work is done, from 0 to 100. Give it an `aria-label`. */
export function Progress({
  className,
  value,
  variant = 'default',
  indicatorClassName,
  ...rest
}: ProgressProps) {
  // `||` turns null, undefined and NaN into 0, so a missing value gives an empty bar. 30 shifts
  // the indicator by -70%, while 130 becomes 100 and shifts it by 0%.
  const done = Math.min(100, Math.max(0, value || 0));
  return (
    <Primitive.Root
      data-slot="progress"
      data-variant={variant}
      value={done}
      className={mergeClassNames('relative h-1.5 w-full overflow-hidden rounded-full bg-line', className)}
      {...rest}
    >
      <Primitive.Indicator
        data-slot="progress-indicator"
        className={mergeClassNames(
          'size-full rounded-full transition-transform duration-medium',
          colours[variant],
          indicatorClassName,
        )}
        style={{ transform: `translateX(-${100 - done}%)` }}
      />
    </Primitive.Root>
  );
}
