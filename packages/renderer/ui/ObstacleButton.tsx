import type { ComponentProps } from 'react';
import { Button } from './Button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from './Tooltip.tsx';

interface Props extends ComponentProps<typeof Button> {
  /** Why it cannot be used now. It can still be pointed at, and then says so. */
  obstacle: string | undefined;
}

/** A button that something else can stand in the way of. */
export function ObstacleButton({ obstacle, onClick, ...rest }: Props) {
  if (obstacle === undefined) return <Button onClick={onClick} {...rest} />;
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <Button aria-disabled {...rest} />
      </TooltipTrigger>
      <TooltipContent>{obstacle}</TooltipContent>
    </Tooltip>
  );
}
