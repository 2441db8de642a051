/*
 * Joins one control to a tooltip: `asChild` makes the control itself the trigger, so `children`
 * must be a single element that takes the props it is given.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';

interface Props {
  text: ReactNode;
  side: ComponentProps<typeof TooltipContent>['side'];
  children: ReactNode;
}

/** Gives its one control a tooltip on one side. */
export function WithTooltip({ text, side, children }: Props) {
  return (
    <Tooltip>
      <TooltipTrigger asChild>{children}</TooltipTrigger>
      <TooltipContent side={side}>{text}</TooltipContent>
    </Tooltip>
  );
}
