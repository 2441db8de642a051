import type { ComponentProps } from 'react';
import { mergeClassNames } from './mergeClassNames.ts';
import { type Outcome, outcomeColours, outcomeIcons } from './outcomes.ts';

interface StatusBadgeProps extends ComponentProps<'span'> {
  variant?: Outcome;
  /** Whether the outcome's icon stands before the text. */
  icon?: boolean;
}

/** A label with an icon that says how something went or stands; a longer text wraps. */
export function StatusBadge({
  variant = 'neutral',
  icon = true,
  className,
  children,
  ...rest
}: StatusBadgeProps) {
  const Icon = outcomeIcons[variant];
  return (
    <span
      data-slot="status-badge"
      data-variant={variant}
      className={mergeClassNames(
        'inline-flex w-fit max-w-full items-start gap-1.5 rounded-sm border px-1.5 py-0.5 font-medium text-xs',
        outcomeColours[variant],
        className,
      )}
      {...rest}
    >
      {icon && <Icon aria-hidden className="mt-px size-3.5 shrink-0" />}
      <span className="min-w-0 wrap-anywhere">{children}</span>
    </span>
  );
}
