/*
 * Puts the shared icon button into a tooltip and labels it for screen readers; the tooltip repeats
 * the label unless one is given. Remaining props are spread last, so a caller can override the
 * variant or the size, while `className` is merged with the defaults.
 */
import type { ComponentProps } from 'react';
import { Button, type ButtonProps, mergeClassNames } from '../../ui/index.ts';
import { WithTooltip } from './WithTooltip.tsx';

interface Props extends ButtonProps {
  label: string;
  tooltip?: string;
  side?: ComponentProps<typeof WithTooltip>['side'];
}

/** A small button for a whole list of the sidebar. */
export function HeadingButton({ label, tooltip = label, side = 'bottom', className, ...rest }: Props) {
  return (
    <WithTooltip text={tooltip} side={side}>
      <Button
        variant="ghost"
        size="icon"
        className={mergeClassNames(
          'size-compact text-muted aria-pressed:bg-selected aria-pressed:text-ink',
          className,
        )}
        aria-label={label}
        {...rest}
      />
    </WithTooltip>
  );
}
