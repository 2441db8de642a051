import type { LucideIcon } from 'lucide-react';
import { Button, type ButtonProps } from './Button.tsx';
import { Spinner } from './Spinner.tsx';

interface Props extends Omit<ButtonProps, 'className'> {
  label: string;
  /** Its tooltip, if that says something else. */
  hint?: string | undefined;
  icon: LucideIcon;
  /** Its work runs, or it can do nothing just now. It keeps the keyboard all the same. */
  isBusy?: boolean;
  isBlocked?: boolean;
}

/** A small button in one of many rows, whose `HintArea` shows its tooltip. */
export function RowButton({
  label,
  hint = label,
  icon: Icon,
  isBusy = false,
  isBlocked = false,
  onClick,
  ...rest
}: Props) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      aria-busy={isBusy || undefined}
      aria-disabled={isBlocked || undefined}
      data-hint={hint}
      className="relative size-compact text-muted"
      onClick={isBlocked ? undefined : onClick}
      {...rest}
    >
      {isBusy ? <Spinner /> : <Icon aria-hidden />}
    </Button>
  );
}
