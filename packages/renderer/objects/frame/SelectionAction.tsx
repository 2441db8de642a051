import type { LucideIcon } from 'lucide-react';
import { useRef, useState } from 'react';
import {
  Button,
  type ButtonProps,
  mergeClassNames,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '../../ui/index.ts';

interface Props extends Omit<ButtonProps, 'children' | 'size'> {
  label: string;
  icon: LucideIcon;
  /** How many items the action is for, where these are not all that are selected. */
  part?: string | undefined;
}

/** A button of the selection bar. In a narrow list it is only its icon, and the label its tooltip. */
export function SelectionAction({ label, icon: Icon, part, className, ...rest }: Props) {
  const text = useRef<HTMLSpanElement>(null);
  const [isHinted, setIsHinted] = useState(false);
  const isCut = () => text.current!.offsetWidth <= 1;
  return (
    <Tooltip open={isHinted} onOpenChange={(next) => setIsHinted(next && isCut())}>
      <TooltipTrigger asChild>
        <Button size="sm" className={mergeClassNames('@max-3xl:px-2', className)} {...rest}>
          <Icon aria-hidden className="@3xl:hidden" />
          <span ref={text} className="@max-3xl:sr-only">
            {label}
          </span>
          {part && (
            <span aria-hidden className="@3xl:hidden">
              {part}
            </span>
          )}
        </Button>
      </TooltipTrigger>
      <TooltipContent>{label}</TooltipContent>
    </Tooltip>
  );
}
