import type { LucideIcon } from 'lucide-react';
import { Button, type ButtonProps } from './Button.tsx';

interface Props extends Omit<ButtonProps, 'className'> {
  label: string;
  /** Its tooltip, if that says something else. */
  hint?: string | undefined;
  icon: LucideIcon;
}

/** A small button in one of many rows, whose `HintArea` shows its tooltip. */
export function RowButton({ label, hint = label, icon: Icon, ...rest }: Props) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      data-hint={hint}
      className="relative size-compact text-muted"
      {...rest}
    >
      <Icon aria-hidden />
    </Button>
  );
}
