import type { ReactNode } from 'react';
import { Button, type ButtonProps } from './Button.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from './Tooltip.tsx';

interface IconButtonProps extends Omit<ButtonProps, 'title' | 'size' | 'asChild' | 'loadingText'> {
  /** What the button does: its accessible name, and its tooltip unless `title` says more. */
  label: string;
  title?: ReactNode;
  /** As high as the controls of dense places. */
  compact?: boolean;
}

/** A button that shows only an icon. */
export function IconButton({
  label,
  title = label,
  compact = false,
  variant = 'ghost',
  className,
  children,
  loading = false,
  ...rest
}: IconButtonProps) {
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        <Button
          aria-label={label}
          variant={variant}
          size="icon"
          loading={loading}
          className={mergeClassNames(compact && 'size-compact', className)}
          // A tooltip that only repeats the name need not be read out after it.
          {...(title === label && { 'aria-describedby': undefined })}
          {...rest}
        >
          {!loading && children}
        </Button>
      </TooltipTrigger>
      <TooltipContent>{title}</TooltipContent>
    </Tooltip>
  );
}
